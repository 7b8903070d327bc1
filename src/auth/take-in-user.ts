import { rememberCurrentAccount } from '../core/account/auth-token';
import { connectSoon } from '../core/connection/socket';
import { useAuthStore } from '../core/stores/auth-store';
import { askSettings, privacyChanges } from '../core/stores/settings-store';
import { storeLocalValue } from '../platform/browser/local-storage';
import type { Me } from './auth-api';
import { LAST_ACCOUNT_KEY } from './last-account';

/**
 * Call this when asking who is signed in. The returned function makes the user from the answer the signed-in user, and
 * applies the user's settings.
 */
export function awaitUser(): (answer: Me) => void {
  const [takeSettings, takePrivacy] = [askSettings(), privacyChanges.ask()];
  return ({ user, settings, privacy }) => {
    storeLocalValue(LAST_ACCOUNT_KEY, user.id);
    useAuthStore.getState().setUser(user);
    void rememberCurrentAccount(user);
    if (settings) takeSettings(settings);
    if (privacy) takePrivacy(privacy);
    connectSoon();
  };
}
