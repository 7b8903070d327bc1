import { Btn } from '../ui/controls/Btn';
import type { FailureProps } from '../ui/layers/LoadFailure';
import { backFromChat } from './navigation/open-chat';
import styles from './ShellLayout.module.css';

/** Stands in for a conversation that failed, while everything around it goes on. */
export function ConversationError({ reset }: FailureProps) {
  return (
    <div className={styles.failure} role="alert">
      <p>Не удалось показать чат. Сообщения и черновики на месте.</p>
      <Btn onClick={reset}>Повторить</Btn>
      <Btn variant="ghost" onClick={backFromChat}>
        К чатам
      </Btn>
    </div>
  );
}
