import { getMessageRecoveryPage } from '../api/message-pages';
import { emitAppEvent } from '../events';
import { prepareMessages } from '../secret/prepare-messages';
import { messagesOf, useChatStore } from '../stores/chat-store';
import { isNumericId, newestMessageId } from '../text/ids';

const RECOVERY_DELAY_MS = 1200;

const timers = new Map<string, ReturnType<typeof setTimeout>>();

/** Reads the newest page after a short delay, to find changes that a broken connection has lost. */
export function scheduleMessageRecovery(chatId: string): void {
  if (!isNumericId(chatId) || timers.has(chatId)) return;
  timers.set(
    chatId,
    setTimeout(() => {
      timers.delete(chatId);
      recoverMessages(chatId).catch(() => {
        // The next message or reconnect tries again.
      });
    }, RECOVERY_DELAY_MS),
  );
}

export function cancelMessageRecovery(): void {
  for (const timer of timers.values()) clearTimeout(timer);
  timers.clear();
}

async function recoverMessages(chatId: string): Promise<void> {
  const isOpen = () => useChatStore.getState().activeChatId === chatId;
  if (isOpen()) {
    // It knows where messages are missing, so it reads the page itself.
    emitAppEvent('chat-message-hint', { chatId, messageId: '', parentMessageId: '', recipientId: '' });
    return;
  }
  const newestKnownId = newestMessageId(messagesOf(chatId));
  const page = await getMessageRecoveryPage(chatId);
  const messages = await prepareMessages(chatId, page.messages);
  // The user may have opened the chat meanwhile.
  if (isOpen()) return;
  useChatStore.getState().replaceLatestMessages(chatId, messages, page.prevCursor !== null, { newestKnownId });
}
