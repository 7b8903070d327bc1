import { mayRead } from '../chats/access.ts';
import type { Service } from '../service.ts';
import type { UserRow } from '../state/records.ts';
import { chatsOfPoll, type PollRow } from './poll-rows.ts';

/** Any time closes a poll on the screen. */
const CLOSED = new Date(0).toISOString();

/** A poll with the votes of the viewer. For those who may not vote, it is closed. */
export function pollFor(service: Service, viewer: UserRow | null, poll: PollRow) {
  const { options, authorId: _author, closedAt, ...fields } = poll;
  const mayVote = chatsOfPoll(service, poll).some((chat) => mayRead(service, viewer, chat));
  const mine = options.filter((option) => viewer && option.voterIds.includes(viewer.id));
  return {
    ...fields,
    closedAt: closedAt ?? (mayVote ? null : CLOSED),
    myOptionIds: mine.map((option) => option.id),
    options: options.map(({ id, text, voterIds }) => ({ id, text, votes: voterIds.length })),
  };
}
