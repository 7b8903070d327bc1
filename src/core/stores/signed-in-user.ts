import { useAuthStore } from './auth-store';

export const getSignedInUserId = (): string | null => useAuthStore.getState().user?.id ?? null;

/** Remembers the signed-in user. The returned function tells whether the same user is still signed in. */
export function watchSignedInUser(): () => boolean {
  const userId = getSignedInUserId();
  return () => getSignedInUserId() === userId;
}
