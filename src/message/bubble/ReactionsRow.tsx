import type { Message } from '../../core/records/message';
import { useAuthStore } from '../../core/stores/auth-store';
import { cn } from '../../ui/cn';
import { nameHeir } from '../../ui/focus/lost-focus';
import { shielded } from '../../ui/second-press';
import { EmojiPicture } from '../../ui/look/EmojiPicture';
import styles from './ReactionsRow.module.css';

interface ReactionsRowProps {
  /** The message refers to this row as a part of its description. */
  id?: string;
  msg: Message;
  onReact?: (messageId: string, emoji: string) => void;
}

/** Strangers can add thousands, which would block the page. Real messages have a dozen. */
const MAX_REACTIONS = 100;

/** The reactions to a message, and the statuses that members have set on it. */
export function ReactionsRow({ id: rowId, msg, onReact }: ReactionsRowProps) {
  const userId = useAuthStore(({ user }) => Number(user?.id));
  const { messageStatuses = [], reactions = [] } = msg;
  return (
    <div id={rowId} className={styles.row}>
      {messageStatuses.length > 0 && (
        <div className={styles.messageStatuses}>
          {messageStatuses.map(({ id, title, color, count, userIds }) => (
            <span
              key={id}
              title={count > 1 ? `${title}: ${count}` : title}
              className={cn(styles.messageStatusChip, userIds.includes(userId) && styles.mine)}
              style={{ '--hue': color } as object}
            >
              {title}
              {count > 1 && <b>{count}</b>}
            </span>
          ))}
        </div>
      )}
      {reactions.length > 0 && (
        <div className={styles.reactions}>
          {reactions.slice(0, MAX_REACTIONS).map(({ reaction, count, userIds }) => (
            <button
              key={reaction}
              type="button"
              aria-pressed={userIds.includes(userId)}
              className={cn(styles.reactionChip, userIds.includes(userId) && styles.mine)}
              onClick={shielded((event) => {
                event.stopPropagation();
                const message = event.currentTarget.closest('[data-msg-id]');
                nameHeir(() => message);
                onReact?.(msg.id, reaction);
              })}
            >
              <EmojiPicture emoji={reaction} size={15} />
              {count > 1 && <span>{count}</span>}
            </button>
          ))}
        </div>
      )}
    </div>
  );
}
