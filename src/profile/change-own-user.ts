import { ME_QUERY_KEY, queryClient } from '../core/api/query-client';
import type { User } from '../core/records/user';
import { useAuthStore } from '../core/stores/auth-store';

/** Shows a saved change at once. Derived values, such as new initials, arrive with the next answer of the service. */
export async function changeOwnUser<Reply>(change: Partial<User>, save: () => Promise<Reply>): Promise<Reply> {
  const reply = await save();
  const { user, setUser } = useAuthStore.getState();
  if (user) {
    setUser({ ...user, ...change });
    void queryClient.invalidateQueries({ queryKey: ME_QUERY_KEY });
  }
  return reply;
}
