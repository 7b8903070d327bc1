import { socketApiRequest } from '../core/api/socket-request';
import type { Poll, PollOptionId } from '../core/records/message';
import { transformPoll } from '../core/records/transform-poll';
import { asRecord } from '../core/text/values';

/** Resolves with the poll as it stands with these votes. */
export async function sendPollVotes(pollId: Poll['id'], optionIds: readonly PollOptionId[]): Promise<Poll | undefined> {
  const path = `/polls/${encodeURIComponent(pollId)}/votes`;
  return transformPoll(asRecord(await socketApiRequest({ method: 'POST', path, body: { optionIds } })).poll);
}
