import { LockScreen } from '../auth/lock/LockScreen';
import { InAppToastHost } from '../ui/InAppToastHost';
import { openChat } from './navigation/open-chat';

/** What lies over the panes, from below to above. */
export function ShellOverlays() {
  return (
    <>
      <LockScreen />
      <InAppToastHost onOpenChat={openChat} />
    </>
  );
}
