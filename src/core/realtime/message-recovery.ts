import { getMessageRecoveryPage } from '../api/message-pages';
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
  const newestKnownId = newestMessageId(messagesOf(chatId));
  const page = await getMessageRecoveryPage(chatId);
  const messages = await prepareMessages(chatId, page.messages);
  const { activeChatId, replaceLatestMessages } = useChatStore.getState();
  // The open chat loads the messages between the old and the new ones by itself. In other chats, the old ones must go.
  const allowsGap = activeChatId === chatId;
  replaceLatestMessages(chatId, messages, page.prevCursor !== null, { newestKnownId, allowsGap });
}
