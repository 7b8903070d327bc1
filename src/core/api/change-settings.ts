/** Changes settings on screen at once, then with the service. When it refuses a change, the user is told. */

import { emitAppEvent } from '../events';
import type { PrivacySettings, Settings } from '../records/user';
import { privacyChanges, settingsChanges, withSettings } from '../stores/settings-store';
import { watchSignedInUser } from '../stores/signed-in-user';
import { savePrivacy, saveSettings } from './save-settings';

/**
 * Changes some settings. Of the extended ones only the given keys are sent: a page that has been open for days must not
 * take back what was changed on other devices.
 */
export const changeSettings = (patch: Partial<Settings>): Promise<void> =>
  tellRefusal(settingsChanges.make(withSettings(patch), () => saveSettings(patch)));

export const changePrivacy = (patch: Partial<PrivacySettings>): Promise<void> =>
  tellRefusal(
    privacyChanges.make(
      (privacy) => privacy && { ...privacy, ...patch },
      () => savePrivacy(patch),
    ),
  );

/** Waits for a change. Whoever has signed in meanwhile hears nothing of it. */
export async function tellRefusal(change: Promise<unknown>): Promise<void> {
  const isSameUser = watchSignedInUser();
  try {
    await change;
  } catch (error) {
    if (isSameUser()) emitAppEvent('chat-setting-refused', { error });
  }
}
