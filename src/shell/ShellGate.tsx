import { lazy, Suspense } from 'react';
import { AppLoadingScreen } from '../auth/AppLoadingScreen';
import { gateOf, type SessionState } from '../auth/signed-in';

// Whoever is signed in never needs them.
const AccountBlockedScreen = lazy(() =>
  import('../auth/AccountBlockedScreen').then((module) => ({ default: module.AccountBlockedScreen })),
);
const AuthGateScreen = lazy(() =>
  import('../auth/AuthGateScreen').then((module) => ({ default: module.AuthGateScreen })),
);

/** What stands in place of the main screen while nobody is signed in. */
export function ShellGate({ session }: { session: SessionState }) {
  const gate = gateOf(session);
  return (
    <Suspense fallback={<AppLoadingScreen />}>
      {gate === 'loading' && <AppLoadingScreen />}
      {gate === 'sign-in' && <AuthGateScreen />}
      {session.accountBlock && <AccountBlockedScreen block={session.accountBlock} />}
    </Suspense>
  );
}
