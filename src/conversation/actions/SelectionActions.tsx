/*
 * Turns the actions that `selectionActionsOf` offers for the selected messages into a row of
 * buttons. The list is computed at every render, so labels and disabled states follow the
 * selection.
 */
import type { Message } from '../../core/records/message';
import { TCIcon } from '../../ui/look/TCIcon';
import type { ConversationView } from '../view/conversation-view';
import { selectionActionsOf } from './offered-actions';
import styles from './SelectionActions.module.css';

/** The actions for the selected messages. They stand in the place of the composer. */
export function SelectionActions({ view, messages }: { view: ConversationView; messages: readonly Message[] }) {
  // The label serves as the React key, so two actions in one list must not share a label.
  return (
    <div role="toolbar" aria-label="Действия с выбранными сообщениями" className={styles.bar}>
      {selectionActionsOf(view, messages).map(({ label, icon, danger, disabled, onClick }) => (
        <button
          key={label}
          type="button"
          disabled={disabled}
          className={danger ? styles.danger : undefined}
          onClick={onClick}
        >
          <TCIcon name={icon} size={18} />
          {label}
        </button>
      ))}
    </div>
  );
}
