import { errorStatus } from '../core/api/api-errors';
import { markRead } from '../core/api/chat-actions-api';
import { nextReturn } from '../core/on-return';
import { findChat } from '../core/stores/chat-store';
import { watchSignedInUser } from '../core/stores/signed-in-user';
import { isNumericId } from '../core/text/ids';

const RETRY_DELAY_MS = 2500;

/** The mark that each chat got last: one that still waits for the network gives way to it. */
const lastMarks = new Map<string, object>();

/**
 * Tells the service up to which message a chat was read; without one, as a whole. Fails after a second try, but goes on
 * trying on its own: what somebody read without a network would count as unread again.
 */
export async function sendReadMark(chatId: string, messageId?: string): Promise<void> {
  const mark = {};
  lastMarks.set(chatId, mark);
  const isSameUser = watchSignedInUser();
  // What comes later was not there to be read.
  const lastId = messageId ?? findChat(chatId)?.lastMessageId;
  const send = async (upToId: string | undefined) => {
    const isWanted = lastMarks.get(chatId) === mark && isSameUser() && !findChat(chatId)?.manualUnread;
    if (isWanted) await markRead(chatId, upToId);
  };
  const sendAgain = () => send(isNumericId(lastId) ? lastId : undefined);

  try {
    await send(messageId);
  } catch {
    await new Promise((resolve) => setTimeout(resolve, RETRY_DELAY_MS));
    await sendAgain().catch((error: unknown) => {
      void sendOnReturn(sendAgain);
      throw error;
    });
  }
}

/** Until the service has taken it, or has refused it. */
async function sendOnReturn(send: () => Promise<void>): Promise<void> {
  for (;;) {
    await nextReturn();
    try {
      return await send();
    } catch (error) {
      if ((errorStatus(error) ?? 500) < 500) return;
    }
  }
}
