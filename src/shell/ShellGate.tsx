import { useEffect } from 'react';
import { AppLoadingScreen } from '../auth/AppLoadingScreen';
import { NoAnswerScreen } from '../auth/NoAnswerScreen';
import { rememberNextPage } from '../auth/next-page';
import type { Gate } from '../auth/session-state';
import type { AccountBlock } from '../core/records/user';
import { late } from '../ui/layers/late';
import { PageError } from './PageError';

// Loaded late, because signed-in users never need these screens.
const AccountBlockedScreen = late(
  () => import('../auth/AccountBlockedScreen').then((module) => module.AccountBlockedScreen),
  AppLoadingScreen,
  PageError,
);
const SignInGate = late(() => import('./SignInGate').then((module) => module.SignInGate), AppLoadingScreen, PageError);

/** Replaces the main screen while nobody is signed in. */
export function ShellGate({ gate, accountBlock }: { gate: Gate; accountBlock: AccountBlock | null }) {
  useEffect(() => {
    // After signing in, the user returns to the chat whose link was opened.
    if (gate === 'sign-in' && location.pathname !== '/') rememberNextPage(location.pathname + location.search);
  }, [gate]);

  if (accountBlock) return <AccountBlockedScreen block={accountBlock} />;
  if (gate === 'no-answer') return <NoAnswerScreen />;
  return gate === 'loading' ? <AppLoadingScreen /> : <SignInGate />;
}
