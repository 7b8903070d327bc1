import { lazy, Suspense, useEffect, useState } from 'react';
import { LockScreen } from '../auth/lock/LockScreen';
import { onAppEvent } from '../core/events';
import { InAppToastHost } from '../ui/InAppToastHost';
import { openChat } from './navigation/open-chat';
import { Panel } from './screens';
import { useShellStore } from './shell-state';

const PermissionRequestModal = lazy(() =>
  import('../ui/PermissionRequestModal').then((module) => ({ default: module.PermissionRequestModal })),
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
      <InAppToastHost onOpenChat={openChat} />
      <NotificationPrompt />
    </>
  );
}

/** Asks for the permission to notify, when the notifications find that it is missing. */
function NotificationPrompt() {
  const [isOpen, setIsOpen] = useState(false);
  useEffect(() => onAppEvent('chat-notification-permission-needed', () => setIsOpen(true)), []);
  if (!isOpen) return null;
  return (
    <Suspense>
      <PermissionRequestModal permission="notifications" onClose={() => setIsOpen(false)} />
    </Suspense>
  );
}
