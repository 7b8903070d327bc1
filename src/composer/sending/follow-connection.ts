import { onAppEvent } from '../../core/events';
import { onBackgroundSync } from '../../core/realtime/background-sync';
import { useChatStore } from '../../core/stores/chat-store';
import { dropDeliveredEntries } from './outbox';
import { retryFailedOutboxMessages } from './outbox-retry';
import { flushSendFailureReports } from './send-failures';

/** Lets unsent messages follow the connection and the chats, once a page. */
export function followConnection(): void {
  onBackgroundSync(retryFailedOutboxMessages);
  useChatStore.subscribe(({ chats }, before) => {
    if (chats !== before.chats) dropDeliveredEntries();
  });

  const flush = () => void flushSendFailureReports();
  window.addEventListener('online', flush);
  onAppEvent('chat-app-online', flush);
  flush();
}
