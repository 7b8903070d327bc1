import type { MouseEvent } from 'react';
import { MESSAGE_MENU } from '../../core/menu-labels';
import type { Message } from '../../core/records/message';
import { type IconName, TCIcon } from '../../ui/look/TCIcon';
import styles from './Bubble.module.css';

export interface BubbleActionsProps {
  msg: Message;
  canEdit: boolean;
  onReply?: (msg: Message) => void;
  onEdit?: (msg: Message) => void;
  onForward?: (msg: Message) => void;
  onContext?: (msg: Message, x: number, y: number) => void;
}

/** The quick actions beside a message under the mouse. */
export function BubbleActions({ msg, canEdit, onReply, onEdit, onForward, onContext }: BubbleActionsProps) {
  const renderAction = (title: string, icon: IconName, act: (event: MouseEvent) => void) => (
    <button
      type="button"
      title={title}
      aria-label={title}
      className={styles.actionBtn}
      onClick={(event) => {
        event.stopPropagation();
        act(event);
      }}
    >
      <TCIcon name={icon} size={16} />
    </button>
  );
  if (!onReply && !(canEdit && onEdit) && !onForward && !onContext) return null;
  return (
    <div className={styles.actionPlace}>
      <div className={styles.actionBar}>
        {onReply && renderAction(MESSAGE_MENU.reply, 'reply', () => onReply(msg))}
        {canEdit && onEdit && renderAction(MESSAGE_MENU.edit, 'edit', () => onEdit(msg))}
        {onForward && renderAction(MESSAGE_MENU.forward, 'share', () => onForward(msg))}
        {onContext && renderAction('Ещё', 'more', ({ clientX, clientY }) => onContext(msg, clientX, clientY))}
      </div>
    </div>
  );
}
