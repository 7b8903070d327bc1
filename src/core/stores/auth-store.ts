import { create } from 'zustand';
import { readLocalJson, storeLocalValue } from '../../platform/local-storage';
import type { User } from '../records/user';

const USER_KEY = 'chat-current-user';

interface AuthState {
  /** The signed-in user. The device remembers the user, so that the app also starts offline. */
  user: User | null;
  setUser: (user: User | null) => void;
}

export const useAuthStore = create<AuthState>()((set) => ({
  user: readLocalJson(USER_KEY) as User | null,
  setUser: (user) => {
    storeLocalValue(USER_KEY, user && JSON.stringify(user));
    set({ user });
  },
}));
