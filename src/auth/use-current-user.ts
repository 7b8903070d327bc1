import { useQuery } from '@tanstack/react-query';
import { accountBlockFromError } from '../core/api/api-errors';
import { ME_QUERY_KEY } from '../core/api/query-client';
import { getMe, type Me } from './auth-api';
import type { SessionState } from './signed-in';

export interface CurrentUser extends SessionState {
  data?: Me;
}

/** Who is signed in, kept up to date for as long as the page lives. */
export function useCurrentUser(): CurrentUser {
  const query = useQuery({ queryKey: ME_QUERY_KEY, queryFn: ({ signal }) => getMe(signal), retry: false });
  return { ...query, accountBlock: accountBlockFromError(query.error), isAuthChecking: query.isLoading };
}
