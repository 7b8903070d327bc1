import type { Chat } from '../core/records/chat';
import { TCIcon } from '../ui/look/TCIcon';
import styles from './ChatName.module.css';

/** A name where one chooses a chat. The lock tells the secret chat with a person from the ordinary one. */
export const ChatName = ({ chat: { name, kind } }: { chat: Pick<Chat, 'name' | 'kind'> }) => (
  <span className={styles.chat}>
    <span className={styles.name}>{name}</span>
    {kind === 'secret' && <TCIcon name="lock" size={14} label="Секретный чат" />}
  </span>
);
