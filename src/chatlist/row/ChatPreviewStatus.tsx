/*
 * Shows a small icon for how far the user's own last message has come. `lastMessageState` chooses
 * the state, and `MARKS` turns it into an icon, a title and a style. The title is also the
 * accessible name, because the icon alone says nothing to a screen reader.
 */
import type { Chat } from '../../core/records/chat';
import type { MessageStatus } from '../../core/text/message-status';
import { cn } from '../../ui/cn';
import { type IconName, TCIcon } from '../../ui/look/TCIcon';
import { lastMessageState } from './preview';
import styles from './ChatListRow.module.css';

const UNSENT = { icon: 'warn', title: 'Не отправлено', look: styles.previewStatusFailed } as const;

/**
 * A record over `MessageStatus`, so a status added there does not compile until it has a mark
 * here. Read and delivered share an icon and differ in title and style. Pending keeps the icon and
 * title of a failed message and adds a second class to its style.
 */
const MARKS: Record<MessageStatus, { icon: IconName; title: string; look?: string }> = {
  failed: UNSENT,
  pending: { ...UNSENT, look: cn(UNSENT.look, styles.previewStatusPending) },
  read: { icon: 'delivered', title: 'Прочитано', look: styles.previewStatusRead },
  sent: { icon: 'sent', title: 'Отправлено', look: styles.previewStatusSent },
  delivered: { icon: 'delivered', title: 'Доставлено', look: styles.previewStatusDelivered },
};

interface ChatPreviewStatusProps {
  chat: Chat;
  userId?: string;
  /** Without read receipts nobody sees who has read a message. */
  readReceipts: boolean;
}

/** The delivery state of the user's own last message. */
export function ChatPreviewStatus({ chat, userId, readReceipts }: ChatPreviewStatusProps) {
  // Undefined when somebody else wrote last. The row then has no mark.
  const state = lastMessageState(chat, userId, readReceipts);
  if (!state) return null;
  const { icon, title, look } = MARKS[state];
  return (
    <span role="img" aria-label={title} title={title} className={cn(styles.previewStatus, look)}>
      <TCIcon name={icon} size={15} />
    </span>
  );
}
