import { LocationShareModal } from '../../location/LocationShareModal';
import { mayShareLiveLocation, sendLiveLocation, sendLocation } from '../special-messages';
import type { AttachmentScreenTools } from './AttachmentViews';

/** Sends the user's position. */
export function SharedPlace({ onBack, onClose, ...tools }: AttachmentScreenTools) {
  return (
    <LocationShareModal
      allowLive={mayShareLiveLocation(tools.chat)}
      onBack={onBack}
      onClose={onClose}
      onShare={async (point, isLive, minutes) => {
        await (isLive ? sendLiveLocation(tools, minutes) : sendLocation(tools, point));
        onClose();
      }}
    />
  );
}
