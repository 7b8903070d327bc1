/** Changes settings on the screen at once, and then on the service. The user is told when the service refuses. */

import { emitAppEvent } from '../events';
import type { PrivacySettings } from '../records/user';
import { privacyChanges, settingsChanges, type SettingsPatch, withSettings } from '../stores/settings-store';
import { isUnanswered } from './api-errors';
import { ME_QUERY_KEY, queryClient } from './query-client';
import { savePrivacy, saveSettings } from './save-settings';

/** Changes some settings. Of the extended settings, only the given keys: other devices may have changed the rest. */
export const changeSettings = (patch: SettingsPatch): Promise<void> =>
  tellRefusal(settingsChanges.make(withSettings(patch), () => saveSettings(patch)));

export const changePrivacy = (patch: Partial<PrivacySettings>): Promise<void> =>
  tellRefusal(
    privacyChanges.make(
      (privacy) => privacy && { ...privacy, ...patch },
      () => savePrivacy(patch),
    ),
  );

/** Tells the user when a change fails. */
export async function tellRefusal(change: Promise<unknown>): Promise<void> {
  try {
    await change;
  } catch (error) {
    emitAppEvent('chat-setting-refused', { error });
    reloadIfUnanswered(error);
  }
}

/** The service may have saved a change whose answer got lost, so the settings are then loaded again. */
export function reloadIfUnanswered(error: unknown): void {
  if (isUnanswered(error)) void queryClient.invalidateQueries({ queryKey: ME_QUERY_KEY });
}
