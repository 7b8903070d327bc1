import { onAppEvent } from '../../core/events';
import { onBackgroundSync } from '../../core/realtime/background-sync';
import { useChatStore } from '../../core/stores/chat-store';
import { dropDeliveredEntries, followOtherPages } from './outbox';
import { restorePersistentOutbox, retryFailedOutboxMessages } from './outbox-retry';
import { flushSendFailureReports } from './send-failures';

/** How long another page may take to send what it has just written down. */
const OTHER_PAGE_MS = 1500;

/** Lets unsent messages follow the connection and the chats, once a page. */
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

  const flush = () => void flushSendFailureReports();
  window.addEventListener('online', flush);
  onAppEvent('chat-app-online', flush);
  flush();
}
