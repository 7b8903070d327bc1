import { LockScreen } from '../auth/lock/LockScreen';
import { isNativeApp } from '../platform/app-kind';
import { InAppToastHost } from '../ui/InAppToastHost';
import { latePart } from './late-part';
import { openChat } from './navigation/open-chat';

const UpdateScreen = latePart(() => import('./update/UpdateScreen').then((module) => module.UpdateScreen));
const FirstRunFlow = latePart(() => import('./FirstRunFlow').then((module) => module.FirstRunFlow));

/** What lies over the panes, from below to above. */
export function ShellOverlays() {
  return (
    <>
      <LockScreen />
      {isNativeApp() && <UpdateScreen />}
      <FirstRunFlow />
      <InAppToastHost onOpenChat={openChat} />
    </>
  );
}
