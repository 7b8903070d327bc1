import { create } from 'zustand';
import { readLocalValue, storeLocalValue } from '../../platform/local-storage';
import type { User } from '../records/user';

const USER_KEY = 'chat-current-user';

interface AuthState {
  /** Who is signed in; remembered on the device, so that the app also starts offline. */
  user: User | null;
  setUser: (user: User | null) => void;
}

export const useAuthStore = create<AuthState>()((set) => ({
  user: readRememberedUser(),
  setUser: (user) => {
    storeLocalValue(USER_KEY, user && JSON.stringify(user));
    set({ user });
  },
}));

function readRememberedUser(): User | null {
  try {
    return JSON.parse(readLocalValue(USER_KEY) ?? 'null') as User | null;
  } catch {
    return null; // Damaged text counts as nobody.
  }
}
