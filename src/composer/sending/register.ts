import { keepTrying } from '../../core/on-return';
import { useChatStore } from '../../core/stores/chat-store';
import { runWhenIdle } from '../../platform/idle';

/** Nothing waits to be sent where there are no chats, and the list of them comes first. */
export function registerSending(): void {
  const stop = useChatStore.subscribe(({ chats }) => {
    if (chats.length === 0) return;
    stop();
    runWhenIdle(async () => {
      const { followConnection } = await keepTrying(() => import('./follow-connection'));
      followConnection();
    });
  });
}
