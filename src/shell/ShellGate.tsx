import { useEffect } from 'react';
import { AppLoadingScreen } from '../auth/AppLoadingScreen';
import { NoAnswerScreen } from '../auth/NoAnswerScreen';
import { rememberNextPage } from '../auth/next-page';
import { gateOf, type SessionState } from '../auth/signed-in';
import { late } from '../ui/layers/late';
import { PageError } from './PageError';

// Whoever is signed in never needs them.
const AccountBlockedScreen = late(
  () => import('../auth/AccountBlockedScreen').then((module) => module.AccountBlockedScreen),
  AppLoadingScreen,
  PageError,
);
const AuthGateScreen = late(
  () => import('../auth/AuthGateScreen').then((module) => module.AuthGateScreen),
  AppLoadingScreen,
  PageError,
);

/** What stands in place of the main screen while nobody is signed in. */
export function ShellGate({ session }: { session: SessionState }) {
  const gate = gateOf(session);
  useEffect(() => {
    // Whoever came by a link to a chat gets there once they are signed in.
    if (gate === 'sign-in' && location.pathname !== '/') rememberNextPage(location.pathname + location.search);
  }, [gate]);

  if (session.accountBlock) return <AccountBlockedScreen block={session.accountBlock} />;
  if (gate === 'no-answer') return <NoAnswerScreen />;
  return gate === 'loading' ? <AppLoadingScreen /> : <AuthGateScreen />;
}
