/*
 * Shows the poll form and closes it only after createPoll has resolved; a rejection skips onClose
 * and reaches the modal instead.
 */
import { PollModal } from '../../polls/PollModal';
import { createPoll } from '../special-messages';
import type { AttachmentScreenTools } from './AttachmentViews';

/** Creates a poll in the chat. */
export function NewPoll({ onBack, onClose, ...tools }: AttachmentScreenTools) {
  return (
    <PollModal
      onBack={onBack}
      onClose={onClose}
      onCreate={async (poll) => {
        await createPoll(tools, poll);
        onClose();
      }}
    />
  );
}
