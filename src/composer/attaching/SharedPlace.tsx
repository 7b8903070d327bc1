import { LocationShareModal } from '../../location/LocationShareModal';
import { useIsGone } from '../../ui/hooks/use-is-gone';
import { mayShareLiveLocation, sendLiveLocation, sendLocation } from '../special-messages';
import type { AttachmentScreenTools } from './AttachmentViews';

/** Sends the user's position. */
export function SharedPlace({ onBack, onClose, onSent, ...tools }: AttachmentScreenTools) {
  const isClosed = useIsGone();
  return (
    <LocationShareModal
      allowLive={mayShareLiveLocation(tools.chat)}
      onBack={onBack}
      onClose={onClose}
      onShare={async (point, isLive, minutes) => {
        await (isLive ? sendLiveLocation(tools, minutes, isClosed) : sendLocation(tools, point));
        if (!isClosed()) onSent();
      }}
    />
  );
}
