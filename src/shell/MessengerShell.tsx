import { useLayoutEffect } from 'react';
import { isSignedIn } from '../auth/signed-in';
import { useCurrentUser } from '../auth/use-current-user';
import { useAuthStore } from '../core/stores/auth-store';
import { holdIdleTasks } from '../platform/idle';
import { usePreparedConversation } from './OpenConversation';
import { ShellGate } from './ShellGate';
import { ShellLayout } from './ShellLayout';
import { useStartUp } from './startup/use-start-up';

/** The main screen. Starts everything that the app needs, and shows its panes when a user is signed in. */
export function MessengerShell() {
  const session = useCurrentUser();
  const remembered = useAuthStore((state) => state.user);
  const signedIn = isSignedIn(session, remembered);
  const { isLoading, isBlank, refresh } = useStartUp(signedIn);
  const isListOnItsWay = signedIn ? isBlank : session.isAuthChecking;
  useLayoutEffect(() => (isListOnItsWay ? holdIdleTasks() : undefined), [isListOnItsWay]);
  usePreparedConversation(signedIn && !isLoading);
  return signedIn ? <ShellLayout isListLoading={isLoading} onRefresh={refresh} /> : <ShellGate session={session} />;
}
