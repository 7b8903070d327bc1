import { onAppEvent } from '../../core/events';
import { onBackgroundSync } from '../../core/realtime/background-sync';
import { useChatStore } from '../../core/stores/chat-store';
import { dropDeliveredEntries, followOtherPages } from './outbox';
import { restorePersistentOutbox, retryFailedOutboxMessages } from './outbox-retry';
import { flushSendFailureReports } from './send-failures';
import { withdrawLeftMessages } from './withdrawals';

/** How long another page may take to send a message after storing it. */
const OTHER_PAGE_MS = 1500;

/** Resends unsent messages when the connection returns, and follows changes of chats. Called once in a page. */
export function followConnection(): void {
  onBackgroundSync(retryFailedOutboxMessages);
  let timer: ReturnType<typeof setTimeout> | undefined;
  followOtherPages(() => {
    clearTimeout(timer);
    timer = setTimeout(() => void restorePersistentOutbox(), OTHER_PAGE_MS);
  });
  useChatStore.subscribe(({ chats }, before) => {
    if (chats !== before.chats) dropDeliveredEntries();
  });

  withdrawLeftMessages();

  const flush = () => void flushSendFailureReports();
  window.addEventListener('online', flush);
  onAppEvent('chat-app-online', flush);
  flush();
}
