import { useEffect, useEffectEvent, useState } from 'react';
import { replaceChatList } from '../core/realtime/chat-list-loader';
import { Notice } from '../ui/controls/Notice';
import type { FailureProps } from '../ui/layers/LoadFailure';
import { WaitingRows } from '../ui/layers/WaitingList';

let wasReplaced = false;

/**
 * Stands in for a list of chats that failed. The first failure brings the service's list in place of the stored one by
 * itself.
 */
export function ChatListError({ reset }: FailureProps) {
  const [isWaiting, setIsWaiting] = useState(!wasReplaced);
  const drawAgain = useEffectEvent(reset);
  useEffect(() => {
    if (!isWaiting) return;
    wasReplaced = true;
    // Without an answer, the list itself says that there is no connection.
    replaceChatList().then(drawAgain, drawAgain);
  }, [isWaiting]);

  if (isWaiting) return <WaitingRows />;
  return (
    <Notice
      state="failed"
      icon="warn"
      title="Не удалось показать чаты"
      note="Сообщения и черновики на месте"
      onRetry={() => setIsWaiting(true)}
    />
  );
}
