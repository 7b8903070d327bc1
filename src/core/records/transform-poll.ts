import { readWrittenText } from '../text/repair-encoding';
import { firstOf, isRecord, recordsOf, toNumber, toText } from '../text/values';
import type { Poll, PollOptionId } from './message';

/** Creates a poll from a record of the service. Undefined when the value is no poll. */
export function transformPoll(value: unknown): Poll | undefined {
  if (!isRecord(value)) return undefined;
  const allowRevote = firstOf(value, 'allowRevote', 'allow_revote');
  return {
    id: readId(value.id),
    question: readWrittenText(firstOf(value, 'question', 'title')) ?? '',
    description: readWrittenText(value.description) ?? '',
    coverUrl: toText(firstOf(value, 'coverUrl', 'cover_url')) ?? null,
    allowRevote: allowRevote === undefined || toNumber(allowRevote) !== 0,
    multiple: Boolean(firstOf(value, 'multiple', 'isMultiple', 'multipleAnswers')),
    anonymous: Boolean(firstOf(value, 'anonymous', 'isAnonymous')),
    closedAt: toText(firstOf(value, 'closedAt', 'closed_at')) ?? null,
    myOptionIds: readOwnVotes(value) ?? [],
    options: recordsOf(value.options).map((option) => ({
      id: readId(option.id),
      text: readWrittenText(firstOf(option, 'text', 'label')) ?? '',
      votes: toNumber(firstOf(option, 'votes', 'count', 'voteCount', 'vote_count')),
    })),
  };
}

/** The options that the user has chosen. Undefined when the record does not name them. */
export const readOwnVotes = ({ myOptionIds, my_option_ids, myVotes }: Record<string, unknown>) =>
  [myOptionIds, my_option_ids, myVotes].find(Array.isArray)?.map(readId);

/** Keeps the type of the id, because the service expects the same type back. */
const readId = (id: unknown): PollOptionId => (typeof id === 'number' ? id : (toText(id) ?? ''));
