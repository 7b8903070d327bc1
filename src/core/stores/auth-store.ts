import { create } from 'zustand';
import { readLocalJson, storeLocalValue } from '../../platform/browser/local-storage';
import type { User } from '../records/user';
import { isSameData } from '../text/same-data';
import { asRecord } from '../text/values';

export const USER_KEY = 'chat-current-user';

interface AuthState {
  /**
   * The person to whom this page belongs. Null until somebody is let in. Nobody follows this user within the page: the
   * next person gets a page of their own.
   */
  user: User | null;
  setUser: (user: User) => void;
}

export const useAuthStore = create<AuthState>()((set, get) => ({
  user: null,
  setUser: (user) => {
    const present = get().user;
    if (present && present.id !== user.id) throw new Error('This page belongs to another user');
    rememberUser(user);
    // The service names the user often, and they are almost always the same.
    if (!isSameData(user, present)) set({ user });
  },
}));

/** The user whom this device remembers, so that the app also starts offline. Another tab may have changed them. */
export function rememberedUser(): User | null {
  const user = asRecord(readLocalJson(USER_KEY));
  return typeof user.id === 'string' ? (user as unknown as User) : null;
}

/** Makes the next page begin with this user. */
export const rememberUser = (user: User): void => void storeLocalValue(USER_KEY, JSON.stringify(user));

/** Makes the device forget the user, unless another page has remembered somebody else since. */
export function forgetRememberedUser(userId = rememberedUser()?.id): void {
  if (rememberedUser()?.id === userId) storeLocalValue(USER_KEY, null);
}
