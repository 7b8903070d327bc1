import { rememberCurrentAccount } from '../core/account/auth-token';
import { connectSoon } from '../core/connection/socket';
import { getSignedInUserId } from '../core/stores/signed-in-user';
import { useAuthStore } from '../core/stores/auth-store';
import { useSettingsStore } from '../core/stores/settings-store';
import { storeLocalValue } from '../platform/local-storage';
import type { Me } from './auth-api';
import { getLastAccountId, LAST_ACCOUNT_KEY } from './last-account';

/** Whether this page or this device still holds data of another user. */
export function isOtherAccount(userId: string): boolean {
  return [getSignedInUserId(), getLastAccountId()].some((known) => known && known !== userId);
}

/** Makes the user from the service's answer the signed-in user, and applies the user's settings. */
export function takeInUser({ user, settings, privacy, askedAt }: Me): void {
  storeLocalValue(LAST_ACCOUNT_KEY, user.id);
  useAuthStore.getState().setUser(user);
  void rememberCurrentAccount(user);
  if (settings) useSettingsStore.getState().setSettings(settings, askedAt);
  if (privacy) useSettingsStore.getState().setPrivacy(privacy, askedAt);
  connectSoon();
}

export function forgetSettings(): void {
  useSettingsStore.getState().setSettings(null);
  useSettingsStore.getState().setPrivacy(null);
}
