import { AccountBlockedScreen } from '../auth/AccountBlockedScreen';
import { AppLoadingScreen } from '../auth/AppLoadingScreen';
import { AuthGateScreen } from '../auth/AuthGateScreen';
import { gateOf, type SessionState } from '../auth/signed-in';

/** What stands in place of the main screen while nobody is signed in. */
export function ShellGate({ session }: { session: SessionState }) {
  const gate = gateOf(session);
  if (gate === 'blocked' && session.accountBlock) return <AccountBlockedScreen block={session.accountBlock} />;
  return gate === 'loading' ? <AppLoadingScreen /> : <AuthGateScreen />;
}
