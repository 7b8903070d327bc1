import { useQuery, type UseQueryResult } from '@tanstack/react-query';
import { useEffect, useState } from 'react';
import { accountBlockFromError } from '../core/api/api-errors';
import { queryClient } from '../core/api/query-client';
import { getAuthTokenSync, initTokenFromPreferences } from '../core/account/auth-token';
import { onAppEvent } from '../core/events';
import { updateSocketToken } from '../core/connection/socket';
import { useAuthStore } from '../core/stores/auth-store';
import { isNativeApp } from '../platform/app-kind';
import type { Me } from './auth-api';
import { ME_QUERY } from './current-user-query';
import { exchangeLaunchLink } from './sign-in-links';
import { isSignedIn, type SessionState } from './signed-in';

type CurrentUser = Omit<UseQueryResult<Me>, 'data'> & SessionState & { data?: Me };

/** The signed-in user. Asks the service at the start and every few minutes. Several components may use this. */
export function useCurrentUser(): CurrentUser {
  const hasToken = useRestoredToken();
  const isEnded = useSessionEnd();
  const userId = useAuthStore((state) => state.user?.id);
  const enabled = hasToken === true && !isEnded;
  // The query would start after the first frame, but the whole app is waiting for this answer.
  useState(() => void (enabled && queryClient.prefetchQuery(ME_QUERY)));
  const query = useQuery({ ...ME_QUERY, enabled, refetchInterval: 300_000, refetchOnReconnect: true });

  const data = !isEnded && query.data?.user.id === userId ? query.data : undefined;
  // The last answer is about the previous user. The next one is on its way.
  const isChanging = !isEnded && query.data !== undefined && !data;
  return {
    ...query,
    data,
    accountBlock: accountBlockFromError(query.error),
    isAuthChecking: hasToken === null || query.isLoading || isChanging,
  };
}

/**
 * Whether a user is signed in, as far as this page knows. The remembered user counts until the service refuses them.
 * Sends no request, because some pages work without a session.
 */
export function useIsSomebodyIn(): boolean {
  const remembered = useAuthStore(({ user }) => user);
  const { data, error } = useQuery({ ...ME_QUERY, enabled: false });
  const session = { data, error, accountBlock: accountBlockFromError(error), isAuthChecking: false };
  return remembered !== null && (!error || isSignedIn(session, remembered));
}

/** Whether there may be a session. A browser cannot know, the phone shell first reads its store. */
function useRestoredToken(): boolean | null {
  const [hasToken, setHasToken] = useState<boolean | null>(() => !isNativeApp() || getAuthTokenSync() !== null || null);

  useEffect(() => {
    if (!isNativeApp()) return;
    let isMounted = true;
    void restoreToken().then((isRestored) => isMounted && setHasToken(isRestored));
    return () => {
      isMounted = false;
    };
  }, []);

  return hasToken;
}

async function restoreToken(): Promise<boolean> {
  if (getAuthTokenSync() === null) await exchangeLaunchLink();
  await initTokenFromPreferences();
  const token = getAuthTokenSync();
  if (token) updateSocketToken(token);
  return token !== null;
}

/** Becomes true when the session has ended. The next session starts with a new page. */
function useSessionEnd(): boolean {
  const [isEnded, setIsEnded] = useState(false);

  useEffect(
    () =>
      onAppEvent('chat-session-ended', () => {
        setIsEnded(true);
        void queryClient.cancelQueries();
        queryClient.clear();
      }),
    [],
  );

  return isEnded;
}
