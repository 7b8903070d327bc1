import { Btn } from '../ui/controls/Btn';
import { Notice } from '../ui/controls/Notice';
import type { FailureProps } from '../ui/layers/LoadFailure';
import { backFromChat } from './navigation/open-chat';

/** Replaces a conversation that failed. The rest of the screen stays usable. */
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
