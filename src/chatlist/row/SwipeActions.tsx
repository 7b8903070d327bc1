import type { Chat } from '../../core/records/chat';
import { type IconName, TCIcon } from '../../ui/look/TCIcon';
import type { RowAction } from '../gestures/row-callbacks';
import styles from './ChatListRow.module.css';

export interface SwipeActionsProps {
  chat: Chat;
  isOpen: boolean;
  /** The chats of a folder are on screen. */
  isInFolder: boolean;
  onAction: (chat: Chat, action: RowAction) => void;
}

/** The buttons that lie behind a row until it is swiped aside. */
export function SwipeActions({ chat, isOpen, isInFolder, onAction }: SwipeActionsProps) {
  const buttons: { action: RowAction; icon: IconName; label: string }[] = [
    { action: 'sound', icon: chat.muted ? 'bell' : 'mute', label: chat.muted ? 'Звук выключен' : 'Звук включен' },
    { action: 'place', icon: isInFolder ? 'folder' : 'archive', label: placeLabel(chat, isInFolder) },
    { action: 'remove', icon: 'trash', label: 'Удалить' },
  ];
  return (
    <div className={styles.actions} inert={!isOpen}>
      {buttons.map(({ action, icon, label }) => (
        <button
          key={action}
          type="button"
          className={styles[action]}
          onClick={(event) => {
            event.stopPropagation();
            onAction(chat, action);
          }}
        >
          <TCIcon name={icon} size={20} />
          {label}
        </button>
      ))}
    </div>
  );
}

function placeLabel({ archived }: Chat, isInFolder: boolean): string {
  if (isInFolder) return 'Из папки';
  return archived ? 'Из архива' : 'Архив';
}
