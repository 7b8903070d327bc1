import { useAuthStore } from './auth-store';

export const getSignedInUserId = (): string | null => useAuthStore.getState().user?.id ?? null;

/** Notes who is signed in; the returned check tells whether late results still belong to this person. */
export function watchSignedInUser(): () => boolean {
  const userId = getSignedInUserId();
  return () => getSignedInUserId() === userId;
}
