/** Making things that the service does not recognise when it is asked for them a second time. */

import { isRecent } from '../is-recent';
import type { Message } from '../records/message';
import { findChat, messagesOf } from '../stores/chat-store';
import { getSignedInUserId } from '../stores/signed-in-user';
import { compareMessageIds, newestMessageId } from '../text/ids';
import { errorStatus } from './api-errors';
import { getMessageRecoveryPage } from './message-pages';

export interface Creation<Made, Known> {
  /** What is wished for: the same wish again is taken for the same thing. */
  wish: readonly unknown[];
  /** What is there before, so that `find` can tell new from old. */
  known: Known;
  /** Looks for the thing with the service. */
  find: (known: Known) => Promise<Made | undefined>;
  create: (known: Known) => Promise<Made>;
}

/** After that, the same wish is a new one: whoever gave up may have found the first by themselves. */
const REPEATED_WITHIN_MS = 600_000;

/** The attempts whose answers got lost, with what was there before them. */
const unanswered = new Map<string, { known: unknown; at: number }>();

/** Creates something. After a lost answer, the next attempt first looks whether it has been made. */
export async function createOnce<Made, Known>({ wish, known, find, create }: Creation<Made, Known>): Promise<Made> {
  const key = JSON.stringify([getSignedInUserId(), ...wish]);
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
  /** The post under which they are written. */
  parentMessageId?: string;
  /** Finds them among the user's newest messages there. */
  pick: (messages: readonly Message[]) => Made | undefined;
}

/** The same for what stands in a chat. */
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

/** Whether the service may have done what it was asked for: only a refusal says that it has not. */
function isUnanswered(error: unknown): boolean {
  const status = errorStatus(error);
  return status === undefined || status === 408 || status >= 500;
}
