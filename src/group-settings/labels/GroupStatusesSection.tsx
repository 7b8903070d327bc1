/*
 * Draws the card with a group's message statuses and, for those who may edit, the form that adds
 * one. It keeps no state: the list, the draft and the flags come in as props, and typing, creating
 * and deleting go back out through callbacks. Without the right to edit, the form and the delete
 * buttons are both left out.
 */
import type { ChatMessageStatus } from '../../core/records/chat-topics';
import { Card } from '../../ui/controls/Card';
import { Notice } from '../../ui/controls/Notice';
import { LabelEditor } from './LabelEditor';
import { LabelRow } from './LabelRow';
import type { NewLabel } from './labels-api';

interface GroupStatusesSectionProps {
  statuses: readonly ChatMessageStatus[];
  /** False until the statuses have been loaded. */
  isKnown: boolean;
  /** Whether the user may create and delete statuses. */
  canEdit: boolean;
  /**
   * The draft in the form. The parent holds it, so each edit has to come back through
   * `setNewStatus` to become visible.
   */
  newStatus: NewLabel;
  setNewStatus: (label: NewLabel) => void;
  isCreating: boolean;
  onCreate: () => void;
  /**
   * Gets the whole status, because the confirmation needs its title as well as its id.
   */
  onDelete: (status: ChatMessageStatus) => void;
}

/** The statuses that members can give to messages of the group. */
export function GroupStatusesSection(props: GroupStatusesSectionProps) {
  const { statuses, isKnown, canEdit, newStatus, setNewStatus, isCreating, onCreate, onDelete } = props;
  // An empty list alone does not prove that there are no statuses, so the notice also waits for
  // `isKnown`.
  return (
    <Card title="Статусы сообщений">
      {canEdit && (
        <LabelEditor
          placeholder="Например: В процессе"
          colorLabel="Цвет статуса"
          button="Создать статус"
          label={newStatus}
          onChange={setNewStatus}
          isCreating={isCreating}
          onCreate={onCreate}
        />
      )}
      <ul>
        {statuses.map((status) => (
          <LabelRow
            key={status.id}
            title={status.title}
            color={status.color}
            deleteTitle="Удалить статус"
            onDelete={canEdit ? () => onDelete(status) : undefined}
          />
        ))}
      </ul>
      {isKnown && statuses.length === 0 && <Notice state="empty" title="Статусов пока нет" />}
    </Card>
  );
}
