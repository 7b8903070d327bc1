import { useQuery } from '@tanstack/react-query';
import { useEffect, useState } from 'react';
import { getAuthTokenSync, initTokenFromPreferences } from '../core/account/auth-token';
import { queryClient } from '../core/api/query-client';
import { updateSocketToken } from '../core/connection/socket';
import { onAppEvent } from '../core/events';
import { nextChance } from '../core/on-return';
import { isPageOver } from '../core/page-end';
import type { AccountBlock } from '../core/records/user';
import { rememberedUser, useAuthStore } from '../core/stores/auth-store';
import { isNativeApp } from '../platform/app-kind';
import { ME_QUERY } from './current-user-query';
import { type Gate, letUserIn, useSessionState } from './session-state';
import { exchangeLaunchLink } from './sign-in-links';

interface CurrentUser {
  /** What stands before the main screen. Null when the user is in. */
  gate: Gate | null;
  accountBlock: AccountBlock | null;
  isAuthChecking: boolean;
}

/** Asks the service for the signed-in user, at the start and every few minutes. Several components may use this. */
export function useCurrentUser(): CurrentUser {
  const hasToken = useRestoredToken();
  const isEnded = useSessionEnd();
  const { gate, accountBlock } = useSessionState();
  // Somebody may have come in again, by way of another tab.
  const enabled = hasToken === true && (!isEnded || gate === null);
  // The query would start after the first frame, but the whole app is waiting for this answer.
  useState(() => void (enabled && queryClient.prefetchQuery(ME_QUERY)));
  // The answers reach the screens through the stores.
  useQuery({ ...ME_QUERY, enabled, refetchInterval: 300_000, refetchOnReconnect: true, notifyOnChangeProps: [] });
  return { gate, accountBlock, isAuthChecking: gate === 'loading' };
}

/** Whether a user is in. Sends no request, because some pages work without a session. */
export function useIsSomebodyIn(): boolean {
  const hasUser = useAuthStore(({ user }) => user !== null);
  const isLetIn = useSessionState(({ gate, doubt }) => gate === null && doubt === null);
  return hasUser && isLetIn;
}

/** Whether there may be a session. A browser cannot know, the phone shell first reads its store. */
function useRestoredToken(): boolean | null {
  const [hasToken, setHasToken] = useState<boolean | null>(() => !isNativeApp() || getAuthTokenSync() !== null || null);

  useEffect(() => {
    if (!isNativeApp()) return;
    let isMounted = true;
    // A phone may open its key store only after the start. A user who has signed out is not remembered.
    const restore = async () => {
      if (getAuthTokenSync() === null) await exchangeLaunchLink();
      do {
        void restoreToken().then((isRestored) => isMounted && setHasToken(isRestored));
        await nextChance();
      } while (isMounted && getAuthTokenSync() === null && rememberedUser() && !isPageOver());
    };
    void restore();
    return () => {
      isMounted = false;
    };
  }, []);

  return hasToken;
}

/** A phone knows its user by the token, so a remembered user need not wait for the service. */
async function restoreToken(): Promise<boolean> {
  await initTokenFromPreferences();
  const token = getAuthTokenSync();
  if (token) updateSocketToken(token);
  if (token === null) useSessionState.setState({ gate: 'sign-in' });
  else if (rememberedUser() && useSessionState.getState().gate === 'loading') letUserIn();
  return token !== null;
}

/** Becomes true when the session has ended. The next session starts with a new page. */
function useSessionEnd(): boolean {
  const [isEnded, setIsEnded] = useState(false);

  useEffect(
    () =>
      onAppEvent('chat-session-ended', () => {
        setIsEnded(true);
        useSessionState.setState({ gate: 'sign-in' });
        void queryClient.cancelQueries();
        queryClient.clear();
      }),
    [],
  );

  return isEnded;
}
