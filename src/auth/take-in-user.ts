import { rememberCurrentAccount } from '../core/account/auth-token';
import { connectSoon } from '../core/connection/socket';
import { useAuthStore } from '../core/stores/auth-store';
import { useSettingsStore } from '../core/stores/settings-store';
import { storeLocalValue } from '../platform/local-storage';
import type { Me } from './auth-api';
import { LAST_ACCOUNT_KEY } from './last-account';

/** Makes the user from the service's answer the signed-in user, and applies the user's settings. */
export function takeInUser({ user, settings, privacy, askedAt }: Me): void {
  storeLocalValue(LAST_ACCOUNT_KEY, user.id);
  useAuthStore.getState().setUser(user);
  void rememberCurrentAccount(user);
  if (settings) useSettingsStore.getState().setSettings(settings, askedAt);
  if (privacy) useSettingsStore.getState().setPrivacy(privacy, askedAt);
  connectSoon();
}
