import { useLayoutEffect } from 'react';
import { useCurrentUser } from '../auth/use-current-user';
import { holdIdleTasks } from '../platform/browser/idle';
import { usePreparedConversation } from './OpenConversation';
import { ShellGate } from './ShellGate';
import { ShellLayout } from './ShellLayout';
import { useStartUp } from './startup/use-start-up';

/** The main screen. Starts everything that the app needs, and shows its panes when a user is signed in. */
export function MessengerShell() {
  const { gate, accountBlock, isAuthChecking } = useCurrentUser();
  const isSignedIn = gate === null;
  const { isLoading, isBlank, refresh } = useStartUp(isSignedIn);
  const isListOnItsWay = isSignedIn ? isBlank : isAuthChecking;
  useLayoutEffect(() => (isListOnItsWay ? holdIdleTasks() : undefined), [isListOnItsWay]);
  usePreparedConversation(isSignedIn && !isLoading);
  if (gate !== null) return <ShellGate gate={gate} accountBlock={accountBlock} />;
  return <ShellLayout isListLoading={isLoading} onRefresh={refresh} />;
}
