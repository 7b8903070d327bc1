/*
 * Draws a dialog with one toggle button for each status that the statuses hook returns. The hook
 * owns the query, the saving state and the change itself, so nothing is kept here. Until data
 * exists, the query notice stands in for the list. An empty list gets a notice that points to the
 * group settings.
 */
import type { CSSProperties } from 'react';
import type { ChatMessageStatus } from '../../core/records/chat-topics';
import { Notice, QueryNotice } from '../../ui/controls/Notice';
import { Modal } from '../../ui/layers/Modal';
import { TCIcon } from '../../ui/look/TCIcon';
import { useMessageStatuses } from '../actions/use-message-statuses';
import styles from './StatusPicker.module.css';

interface StatusPickerProps {
  chatId: string;
  messageId: string;
  onClose: () => void;
}

/** Sets or removes the statuses of a group on a message. */
export function StatusPicker({ chatId, messageId, onClose }: StatusPickerProps) {
  const { statuses, isSaving, isActive, toggle } = useMessageStatuses(chatId, messageId);
  // Closes the dialog only when toggle resolves to a truthy value. Otherwise the list stays open
  // for another choice.
  const choose = async (status: ChatMessageStatus) => {
    if (await toggle(status)) onClose();
  };
  return (
    <Modal
      title="Статус сообщения"
      headerStart={<TCIcon name="check" size={18} />}
      className={styles.dialog}
      onClose={onClose}
    >
      {!statuses.data && <QueryNotice query={statuses} failure="Не удалось загрузить статусы" />}
      {statuses.data?.length === 0 && <Notice state="empty" title="Создайте статусы в настройках группы." />}
      {statuses.data?.map((status) => {
        // Waiting is asked per status, and its dots take the place of the check mark even when the
        // status is set.
        const isWaiting = isSaving(status);
        const isSet = isActive(status);
        return (
          <button
            key={status.id}
            type="button"
            title={isSet ? 'Убрать статус' : 'Поставить статус'}
            aria-pressed={isSet}
            disabled={isWaiting}
            className={styles.status}
            style={{ '--hue': status.color } as CSSProperties}
            onClick={() => void choose(status)}
          >
            <i />
            <span>{status.title}</span>
            {isWaiting ? <b>...</b> : isSet && <TCIcon name="check" size={17} />}
          </button>
        );
      })}
    </Modal>
  );
}
