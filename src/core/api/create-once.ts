/** Creates things without doubles. The service itself does not notice that a request is repeated. */

import { isRecent } from '../is-recent';
import type { Message } from '../records/message';
import { findChat, messagesOf } from '../stores/chat-store';
import { getSignedInUserId } from '../stores/signed-in-user';
import { compareMessageIds, newestMessageId } from '../text/ids';
import { isUnanswered } from './api-errors';
import { getMessageRecoveryPage } from './message-pages';

export interface Creation<Made, Known> {
  /** What the user wants to create. Two attempts with the same wish are meant to create one thing. */
  wish: readonly unknown[];
  /** The things that exist before the first attempt, so that `find` can recognise a new one. */
  known: Known;
  /** Asks the service whether the thing exists. */
  find: (known: Known) => Promise<Made | undefined>;
  create: (known: Known) => Promise<Made>;
}

/** After this time, the same wish asks for a new thing: the user may have found the first one by then. */
const REPEATED_WITHIN_MS = 600_000;

/** The attempts whose answers got lost, each with the things that existed before it. */
const unanswered = new Map<string, { known: unknown; at: number }>();

const running = new Map<string, Promise<unknown>>();

/**
 * Creates something. While an attempt runs, the same wish gets its answer. After a lost answer, the next attempt first
 * checks whether the last one succeeded.
 */
export function createOnce<Made, Known>(creation: Creation<Made, Known>): Promise<Made> {
  const key = JSON.stringify([getSignedInUserId(), ...creation.wish]);
  const begun = running.get(key) as Promise<Made> | undefined;
  if (begun) return begun;
  const attempt = tryToCreate(key, creation).finally(() => running.delete(key));
  running.set(key, attempt);
  return attempt;
}

async function tryToCreate<Made, Known>(key: string, { known, find, create }: Creation<Made, Known>): Promise<Made> {
  const lost = unanswered.get(key);
  const isRepeated = lost !== undefined && isRecent(lost.at, REPEATED_WITHIN_MS);
  const knownAtFirst = isRepeated ? (lost.known as Known) : known;
  const found = isRepeated ? await find(knownAtFirst) : undefined;
  unanswered.delete(key);
  if (found !== undefined) return found;
  try {
    return await create(knownAtFirst);
  } catch (error) {
    if (isUnanswered(error)) unanswered.set(key, { known: knownAtFirst, at: Date.now() });
    throw error;
  }
}

interface MessageCreation<Made> extends Pick<Creation<Made, unknown>, 'wish' | 'create'> {
  chatId: string;
  /** The post, if the messages are its comments. */
  parentMessageId?: string;
  /** Finds the thing among the user's newest messages in the chat. */
  pick: (messages: readonly Message[]) => Made | undefined;
}

/** Like `createOnce`, for things that are messages of a chat. */
export function createMessageOnce<Made>({ chatId, parentMessageId, wish, pick, create }: MessageCreation<Made>) {
  const last = { id: findChat(chatId)?.lastMessageId ?? '' };
  return createOnce({
    wish: [chatId, parentMessageId, ...wish],
    known: newestMessageId([last, ...messagesOf(chatId)]) ?? '0',
    find: async (newestId) => {
      const { messages } = await getMessageRecoveryPage(chatId, null, { parentMessageId });
      return pick(messages.filter(({ id, from }) => from === 'me' && compareMessageIds(id, newestId) > 0));
    },
    create,
  });
}
