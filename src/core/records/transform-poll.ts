import { readWrittenText } from '../text/repair-encoding';
import { firstOf, isRecord, recordsOf, toNumber, toText } from '../text/values';
import type { Poll, PollOptionId } from './message';

/** A poll as the client holds it; nothing for what is none. */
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

/** What the user has chosen; nothing where the record does not say. */
export const readOwnVotes = ({ myOptionIds, my_option_ids, myVotes }: Record<string, unknown>) =>
  [myOptionIds, my_option_ids, myVotes].find(Array.isArray)?.map(readId);

/** Ids go back to the service as they came. */
const readId = (id: unknown): PollOptionId => (typeof id === 'number' ? id : (toText(id) ?? ''));
