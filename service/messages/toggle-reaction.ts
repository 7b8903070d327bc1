import type { MessageRow } from '../state/records.ts';

/** Older clients name these ten by word; word and emoji are one reaction. */
const WORDS: Record<string, string> = {
  like: '👍',
  heart: '❤️',
  fire: '🔥',
  laugh: '😂',
  clap: '👏',
  sad: '😢',
  wow: '😮',
  angry: '😡',
  hundred: '💯',
  pray: '🙏',
};

const EMOJI = /^\p{Extended_Pictographic}|^\p{Regional_Indicator}|^[\d#*]\uFE0F?\u20E3/u;

/** The emoji of a reaction, or nothing for a text that is none. */
export function readReaction(text: string): string | undefined {
  const reaction = Object.hasOwn(WORDS, text) ? WORDS[text] : text;
  return reaction && reaction.length <= 40 && EMOJI.test(reaction) ? reaction : undefined;
}

/** Gives a reaction, or takes it back when the person had given it. */
export function toggleReaction(message: MessageRow, userId: number, reaction: string): void {
  const givers = message.reactions[reaction] ?? [];
  const rest = givers.filter((id) => id !== userId);
  if (rest.length === givers.length) {
    rest.push(userId);
    message.reactedAt = { ...message.reactedAt, [userId]: new Date().toISOString() };
  }
  if (rest.length) message.reactions[reaction] = rest;
  else delete message.reactions[reaction];
}
