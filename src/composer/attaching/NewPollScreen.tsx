import { PollModal } from '../../polls/PollModal';
import { createPoll } from '../special-messages';
import { writingPlaceOf } from '../writing-place';
import type { AttachmentScreenTools } from './AttachmentViews';

/** Creates a poll in the chat. */
export function NewPollScreen({ onBack, onClose, onSent, ...tools }: AttachmentScreenTools) {
  return (
    <PollModal
      placeId={writingPlaceOf(tools.chat.id, tools.sendContext)}
      onBack={onBack}
      onClose={onClose}
      onCreate={async (poll) => {
        await createPoll(tools, poll);
        onSent();
      }}
    />
  );
}
