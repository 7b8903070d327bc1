import { chatPath } from '../core/api/paths';
import { socketApiRequest } from '../core/api/socket-request';
import type { Poll, PollOptionId } from '../core/records/message';
import { readOwnVotes, transformPoll } from '../core/records/transform-poll';
import { readWrittenText } from '../core/text/repair-encoding';
import { readShownName } from '../core/text/shown-name';
import { asRecord, recordsOf, toText } from '../core/text/values';

/** Returns the poll after these votes. */
export const sendPollVotes = async (
  pollId: Poll['id'],
  optionIds: readonly PollOptionId[],
): Promise<Poll | undefined> => transformPoll(await toggleVotes(pollId, optionIds));

/** Sets the user's vote for one option, or takes it back. Returns the poll after this. */
export async function setPollVote(
  pollId: Poll['id'],
  optionId: PollOptionId,
  isWanted: boolean,
): Promise<Poll | undefined> {
  const poll = await toggleVotes(pollId, [optionId]);
  const isVoted = readOwnVotes(asRecord(poll))?.includes(optionId) ?? isWanted;
  // The user had already done the same on another device, and this has undone it.
  return transformPoll(isVoted === isWanted ? poll : await toggleVotes(pollId, [optionId]));
}

/** The service knows no other way: a vote for a chosen option takes that choice back. */
async function toggleVotes(pollId: Poll['id'], optionIds: readonly PollOptionId[]): Promise<unknown> {
  const path = `/polls/${encodeURIComponent(pollId)}/votes`;
  return asRecord(await socketApiRequest({ method: 'POST', path, body: { optionIds } })).poll;
}

export interface NewPoll {
  question: string;
  options: string[];
  anonymous: boolean;
  multiple: boolean;
  description?: string;
  coverUrl?: string | null;
  allowRevote?: boolean;
}

/** Creates a poll. It can belong to a topic or to the comments on a post. */
export async function postPoll(
  chatId: string,
  poll: NewPoll & { topicId?: string; parentMessageId?: string },
): Promise<{ message: unknown; poll?: Poll }> {
  const reply = asRecord(
    await socketApiRequest({ method: 'POST', path: chatPath(chatId, 'polls'), body: { ...poll } }),
  );
  return { message: reply.message ?? reply, poll: transformPoll(reply.poll) };
}

export interface VotedOption {
  id: string;
  text: string;
  voters: { id: string; name: string; avatar?: string }[];
}

/** The voters for each answer, in the order of the poll. */
export async function getPollVoters(pollId: Poll['id']): Promise<VotedOption[]> {
  const path = `/polls/${encodeURIComponent(pollId)}/voters`;
  const { options } = asRecord(await socketApiRequest({ method: 'GET', path }));
  return recordsOf(options).map(({ id, text, voters }) => ({
    id: toText(id) ?? '',
    text: readWrittenText(text) ?? '',
    voters: recordsOf(voters).map((voter) => ({
      id: toText(voter.id) ?? '',
      name: readShownName(voter.name) ?? '',
      avatar: toText(voter.avatar) || undefined,
    })),
  }));
}
