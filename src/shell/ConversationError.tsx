import { Btn } from '../ui/controls/Btn';
import { Notice } from '../ui/controls/Notice';
import type { FailureProps } from '../ui/layers/LoadFailure';
import { backFromChat } from './navigation/open-chat';

/** Stands in for a conversation that failed, while everything around it goes on. */
export function ConversationError({ reset }: FailureProps) {
  return (
    <Notice
      state="failed"
      icon="warn"
      title="Не удалось показать чат"
      note="Сообщения и черновики на месте"
      onRetry={reset}
    >
      <Btn size="sm" variant="ghost" onClick={backFromChat}>
        К чатам
      </Btn>
    </Notice>
  );
}
