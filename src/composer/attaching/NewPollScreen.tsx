import { PollModal } from '../../polls/PollModal';
import { useIsShown } from '../../ui/hooks/use-is-shown';
import { createPoll } from '../special-messages';
import { writingPlaceOf } from '../writing-place';
import type { AttachmentScreenTools } from './AttachmentViews';

/** Creates a poll in the chat. */
export function NewPollScreen({ onBack, onClose, onSent, ...tools }: AttachmentScreenTools) {
  const isOpen = useIsShown();
  return (
    <PollModal
      placeId={writingPlaceOf(tools.chat.id, tools.sendContext)}
      onBack={onBack}
      onClose={onClose}
      // After a late answer, the user may already be writing or recording.
      onCreate={(poll) => createPoll(tools, poll, () => isOpen.current && onSent())}
    />
  );
}
