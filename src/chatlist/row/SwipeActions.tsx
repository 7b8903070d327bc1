/*
 * Draws the buttons behind a row from the same entries that the chat's menu uses, preferring their
 * short label and icon. While the row is closed the buttons are inert, so that neither the
 * keyboard nor a press reaches them under the row.
 */
import { TCIcon } from '../../ui/look/TCIcon';
import { shielded } from '../../ui/second-press';
import type { ChatEntry } from './chat-menu';
import styles from './ChatListRow.module.css';

interface SwipeActionsProps {
  entries: readonly ChatEntry[];
  isOpen: boolean;
  /** Slides the row back. */
  onClose: () => void;
}

/** The buttons that a swipe on a row uncovers. */
export function SwipeActions({ entries, isOpen, onClose }: SwipeActionsProps) {
  return (
    <div className={styles.actions} inert={!isOpen}>
      {entries.map(({ name, short, onClick, ...entry }) => (
        <button
          key={name}
          type="button"
          className={styles[name]}
          onClick={shielded((event) => {
            // Keeps the press from also reaching the React click handlers of the elements around
            // the buttons.
            event.stopPropagation();
            // The row slides back before the action runs, so it is closed whatever the action
            // does. An entry without `onClick`, such as one that has only a submenu, just closes
            // the row.
            onClose();
            onClick?.();
          })}
        >
          <TCIcon name={short?.icon ?? entry.icon} size={20} />
          {short?.label ?? entry.label}
        </button>
      ))}
    </div>
  );
}
