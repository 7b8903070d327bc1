import { AppLoadingScreen } from '../auth/AppLoadingScreen';
import { gateOf, type SessionState } from '../auth/signed-in';
import { late } from '../ui/late';

// Whoever is signed in never needs them.
const AccountBlockedScreen = late(
  () => import('../auth/AccountBlockedScreen').then((module) => module.AccountBlockedScreen),
  AppLoadingScreen,
);
const AuthGateScreen = late(
  () => import('../auth/AuthGateScreen').then((module) => module.AuthGateScreen),
  AppLoadingScreen,
);

/** What stands in place of the main screen while nobody is signed in. */
export function ShellGate({ session }: { session: SessionState }) {
  if (session.accountBlock) return <AccountBlockedScreen block={session.accountBlock} />;
  return gateOf(session) === 'loading' ? <AppLoadingScreen /> : <AuthGateScreen />;
}
