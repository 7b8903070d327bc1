import type { Service } from '../service.ts';
import type { ChatRow } from '../state/records.ts';

export interface PollRow {
  id: number;
  authorId?: number;
  question: string;
  description: string;
  coverUrl: string | null;
  multiple: boolean;
  anonymous: boolean;
  allowRevote: boolean;
  closedAt: string | null;
  options: { id: number; text: string; voterIds: number[] }[];
}

export interface NewPoll extends Partial<Omit<PollRow, 'id' | 'question' | 'options'>> {
  question: string;
  options: string[];
  /** The ids of the users who have already voted, for each option. */
  votes?: number[][];
}

export const polls = (service: Service) => service.state.table<number, PollRow>('polls');

/** Stores a poll. A message shows it through its `pollId`. */
export function createPoll(service: Service, { options, votes, ...poll }: NewPoll): PollRow {
  const row: PollRow = {
    description: '',
    coverUrl: null,
    multiple: false,
    anonymous: true,
    allowRevote: true,
    closedAt: null,
    ...poll,
    id: service.state.nextId('poll'),
    options: options.map((text, index) => ({ id: index + 1, text, voterIds: votes?.[index] ?? [] })),
  };
  polls(service).set(row.id, row);
  return row;
}

/**
 * The chats in which the author has shown the poll. Whoever belongs to one of them may vote, in any copy. Elsewhere, where
 * others have forwarded it, people only see the result.
 */
export const chatsOfPoll = (service: Service, { id, authorId }: PollRow): ChatRow[] =>
  service.chats
    .withPoll(id)
    .filter(({ senderId }) => senderId === authorId)
    .flatMap(({ chatId }) => service.chats.chat(chatId) ?? []);

type VoteResult = 'taken' | 'closed' | 'unknown' | 'final';

/** Counts a vote. If votes can be changed, one option is toggled. Otherwise all chosen options are final. */
export function vote(poll: PollRow, userId: number, optionIds: number[]): VoteResult {
  if (poll.closedAt) return 'closed';
  const picked = poll.options.filter((option) => optionIds.includes(option.id));
  const first = picked[0];
  if (!first || (picked.length > 1 && !poll.multiple)) return 'unknown';
  if (!poll.allowRevote) {
    if (poll.options.some((option) => option.voterIds.includes(userId))) return 'final';
    for (const option of picked) option.voterIds.push(userId);
    return 'taken';
  }
  for (const option of poll.options) {
    const had = option.voterIds.includes(userId);
    const switched = picked.includes(option);
    if (had && (switched || !poll.multiple)) option.voterIds = option.voterIds.filter((id) => id !== userId);
    if (!had && switched) option.voterIds.push(userId);
  }
  return 'taken';
}
