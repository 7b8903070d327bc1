import { getMessageRecoveryPage } from '../api/message-pages';
import { prepareMessages } from '../secret/prepare-messages';
import { watchSignedInUser } from '../signed-in-user';
import { findChat, useChatStore } from '../stores/chat-store';
import { isNumericId, newestMessageId } from '../text/ids';

const RECOVERY_DELAY_MS = 1200;

const timers = new Map<string, ReturnType<typeof setTimeout>>();

/** Fetches the newest page a moment later, for messages that a broken connection swallowed. */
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
  const isSameUser = watchSignedInUser();
  const newestKnownId = newestMessageId(findChat(chatId)?.messages ?? []);
  const page = await getMessageRecoveryPage(chatId);
  const messages = await prepareMessages(chatId, page.messages);
  if (!isSameUser() || messages.length === 0) return;
  const { activeChatId, mergeMessages, replaceLatestMessages } = useChatStore.getState();
  // The open chat fills the gaps before the page by itself; elsewhere, what does not join on to it must go.
  if (activeChatId === chatId) mergeMessages(chatId, messages);
  else replaceLatestMessages(chatId, messages, page.prevCursor !== null, { newestKnownId });
}
