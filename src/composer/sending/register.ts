import { keepTrying } from '../../core/on-return';
import { onAccountReset } from '../../core/session';
import { useChatStore } from '../../core/stores/chat-store';
import { runWhenIdle } from '../../platform/browser/idle';

/** Waits for the chat list before it loads the code for unsent messages. Without chats, there are none. */
export function registerSending(): void {
  onAccountReset(async () => (await import('./outbox')).sealLeftOutbox());
  const stop = useChatStore.subscribe(({ chats }) => {
    if (chats.length === 0) return;
    stop();
    runWhenIdle(async () => {
      const { followConnection } = await keepTrying(() => import('./follow-connection'));
      followConnection();
    });
  });
}
