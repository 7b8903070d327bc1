import { askWhoIsSignedIn } from '../auth/current-user-query';
import { ME_QUERY_KEY, queryClient } from '../core/api/query-client';
import { saveOver } from '../core/api/save-over';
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

/**
 * Saves fields that the service takes only together. `change` gets the latest user and returns all of these fields, so
 * that those the user has not touched keep what other devices have saved.
 */
export const changeLatestUser = <Fields extends Partial<User>, Reply>(
  change: (latest: User) => Fields,
  save: (fields: Fields) => Promise<Reply>,
): Promise<Reply> =>
  saveOver(
    'user',
    async () => (await askWhoIsSignedIn()).user,
    change,
    (fields) => changeOwnUser(fields, () => save(fields)),
  );
