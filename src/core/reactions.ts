/** The ids of reactions in the service and the settings, with their emoji. */
const REACTION_CODES: Readonly<Record<string, string>> = {
  like: '👍',
  heart: '\u2764\uFE0F',
  fire: '🔥',
  laugh: '😂',
  clap: '👏',
  sad: '😢',
  wow: '😮',
  angry: '😡',
  hundred: '💯',
  pray: '🙏',
};

const emojiByCode = new Map(Object.entries(REACTION_CODES));

/** The emoji of a reaction. The service and the settings may use an id instead. */
export const reactionEmoji = (reaction: string): string => emojiByCode.get(reaction) ?? reaction;

/** The reactions in the message menu until the user has chosen others. */
export const DEFAULT_QUICK_REACTIONS: readonly string[] = Object.values(REACTION_CODES).slice(0, 7);

interface QuickReaction {
  id: string;
  emoji: string;
  title: string;
}

/** The reactions that the user can choose in the settings, in their order. */
export const QUICK_REACTIONS: readonly QuickReaction[] = [
  { id: 'like', title: 'Like' },
  { id: 'heart', title: 'Heart' },
  { id: 'fire', title: 'Fire' },
  { id: 'laugh', title: 'Laugh' },
  { id: 'wow', title: 'Wow' },
  { id: 'sad', title: 'Sad' },
  { id: 'angry', title: 'Angry' },
  { id: 'clap', title: 'Clap' },
  { id: 'hundred', title: '100' },
  { id: 'pray', title: 'Pray' },
].map((reaction) => ({ ...reaction, emoji: REACTION_CODES[reaction.id] ?? '' }));
