/*
 * Draws a button row that leads from the profile to its chat, worded for a channel or otherwise
 * for a group.
 */
import type { Chat } from '../core/records/chat';
import { Avatar } from '../ui/look/Avatar';
import { TCIcon } from '../ui/look/TCIcon';
import styles from './Profile.module.css';

/** Opens the group or channel whose profile is shown. */
export function OpenChatCard({ chat, onOpen }: { chat: Chat; onOpen: () => void }) {
  return (
    <section className={styles.part}>
      <button type="button" className={styles.row} onClick={onOpen}>
        <Avatar chat={chat} size={48} />
        <span className={styles.text}>
          <b>{chat.kind === 'channel' ? 'Открыть канал' : 'Открыть группу'}</b>
          <small>{chat.login ? `@${chat.login.replace(/^@/, '')}` : 'Перейти к чату'}</small>
        </span>
        <TCIcon name="chev-r" size={17} />
      </button>
    </section>
  );
}
