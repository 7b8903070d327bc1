import { chatPath } from '../core/api/paths';
import { socketApiRequest } from '../core/api/socket-request';
import type { Poll, PollOptionId } from '../core/records/message';
import { transformPoll } from '../core/records/transform-poll';
import { asRecord } from '../core/text/values';

/** Resolves with the poll as it stands with these votes. */
export async function sendPollVotes(pollId: Poll['id'], optionIds: readonly PollOptionId[]): Promise<Poll | undefined> {
  const path = `/polls/${encodeURIComponent(pollId)}/votes`;
  return transformPoll(asRecord(await socketApiRequest({ method: 'POST', path, body: { optionIds } })).poll);
}

export interface NewPoll {
  question: string;
  options: string[];
  anonymous: boolean;
  multiple: boolean;
  description?: string;
  coverUrl?: string;
  allowRevote?: boolean;
}

/** Creates a poll, in a topic or under a post where these are named. */
export async function postPoll(
  chatId: string,
  poll: NewPoll & { topicId?: string; parentMessageId?: string },
): Promise<{ message: unknown; poll?: Poll }> {
  const reply = asRecord(
    await socketApiRequest({ method: 'POST', path: chatPath(chatId, 'polls'), body: { ...poll } }),
  );
  return { message: reply.message ?? reply, poll: transformPoll(reply.poll) };
}
