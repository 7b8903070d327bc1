import { useEffect, useState } from 'react';
import { LockScreen } from '../auth/lock/LockScreen';
import { onAppEvent } from '../core/events';
import { isNativeApp } from '../platform/app-kind';
import { InAppToastHost } from '../ui/layers/InAppToastHost';
import { late } from '../ui/layers/late';
import { latePart } from './late-part';
import { openChat } from './navigation/open-chat';
import { Panel } from './screens';
import { useShellStore } from './shell-state';

const UpdateScreen = latePart(() => import('./update/UpdateScreen').then((module) => module.UpdateScreen));
const FirstRunFlow = latePart(() => import('./FirstRunFlow').then((module) => module.FirstRunFlow));
const PermissionRequestModal = late(() =>
  import('../ui/layers/PermissionRequestModal').then((module) => module.PermissionRequestModal),
);

/** What lies over the panes, from below to above. */
export function ShellOverlays() {
  const hasProfile = useShellStore((state) => state.profileChat !== null);
  const isServicesOpen = useShellStore((state) => state.isServicesOpen);
  return (
    <>
      {hasProfile && <Panel name="profile" />}
      {isServicesOpen && <Panel name="services" />}
      <LockScreen />
      {isNativeApp() && <UpdateScreen />}
      <FirstRunFlow />
      <InAppToastHost onOpenChat={openChat} />
      <NotificationPrompt />
    </>
  );
}

/** Asks for the permission to notify when the notifications find that it is missing. */
function NotificationPrompt() {
  const [isOpen, setIsOpen] = useState(false);
  useEffect(() => onAppEvent('chat-notification-permission-needed', () => setIsOpen(true)), []);
  return isOpen && <PermissionRequestModal permission="notifications" onClose={() => setIsOpen(false)} />;
}
