/** Reaction ids as the service and the settings write them, with their emoji. */
export const REACTION_CODES: Readonly<Record<string, string>> = {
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

/** The emoji of a reaction that the service or a setting may name by its id. */
export const reactionEmoji = (reaction: string): string => REACTION_CODES[reaction] ?? reaction;

/** What the message menu offers until the user has chosen reactions of their own. */
export const DEFAULT_QUICK_REACTIONS: readonly string[] = Object.values(REACTION_CODES).slice(0, 7);

export interface QuickReaction {
  id: string;
  emoji: string;
  title: string;
}

/** The reactions to choose from in the settings, in the order shown there. */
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
