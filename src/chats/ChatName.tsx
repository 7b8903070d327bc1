import type { Chat } from '../core/records/chat';
import { memberCountOf } from '../core/records/chat-members';
import { pluralRu } from '../core/text/plural';
import { TCIcon } from '../ui/look/TCIcon';
import styles from './ChatName.module.css';

interface ChatNameProps {
  chat: Chat;
  /** Whether another person or group has the same name. */
  isNamesake: boolean;
}

/** A name where one chooses a chat. The lock tells the secret chat with a person from the ordinary one. */
export const ChatName = ({ chat, isNamesake }: ChatNameProps) => (
  <span className={styles.chat}>
    <span className={styles.name}>{chat.name}</span>
    {chat.kind === 'secret' && <TCIcon name="lock" size={14} label="Секретный чат" />}
    {isNamesake && <span className={styles.difference}>{differenceOf(chat)}</span>}
  </span>
);

/** The login, and for groups without one the number of members. */
function differenceOf(chat: Chat): string {
  if (chat.login) return `@${chat.login}`;
  if (chat.kind !== 'group' && chat.kind !== 'channel') return '';
  const count = memberCountOf(chat);
  return `${count} ${pluralRu(count, 'участник', 'участника', 'участников')}`;
}
