import type { MessageRow } from '../state/records.ts';

/** Older clients use words for these ten reactions. The word and the emoji mean the same reaction. */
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

/** The emoji of a reaction. Undefined if the text is no reaction. */
export function readReaction(text: string): string | undefined {
  const reaction = Object.hasOwn(WORDS, text) ? WORDS[text] : text;
  return reaction && reaction.length <= 40 && EMOJI.test(reaction) ? reaction : undefined;
}

/** Adds a reaction, or removes it if the user has already given it. */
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
