/*
 * Sends either a fixed position or a live location, as chosen in the modal.
 */
import { LocationShareModal } from '../../location/LocationShareModal';
import { useIsShown } from '../../ui/hooks/use-is-shown';
import { mayShareLiveLocation, sendLiveLocation, sendLocation } from '../special-messages';
import type { AttachmentScreenTools } from './AttachmentViews';

/** Sends the user's position. */
export function SharedPlace({ onBack, onClose, onSent, ...tools }: AttachmentScreenTools) {
  const isOpen = useIsShown();
  return (
    <LocationShareModal
      allowLive={mayShareLiveLocation(tools.chat)}
      onBack={onBack}
      onClose={onClose}
      onShare={async (point, isLive, minutes) => {
        // The live branch takes the duration instead of the point, and a callback that tells
        // whether the screen has gone meanwhile.
        await (isLive ? sendLiveLocation(tools, minutes, () => !isOpen.current) : sendLocation(tools, point));
        // Sending may outlast the screen.
        if (isOpen.current) onSent();
      }}
    />
  );
}
