/*
 * Translates a user's stored settings into the decisions that the senders of pushes need, computed
 * anew on each call.
 */
import { isRecord } from '../http/read.ts';
import type { UserRow } from '../state/records.ts';
import type { PushTokenRow } from './push-tokens.ts';

/** The pushes that the user wants, according to the current settings. */
export function pushWishesOf({ settings }: UserRow) {
  const wishes = isRecord(settings.extendedSettings) ? settings.extendedSettings : {};
  // Only an explicit false switches something off; a missing setting counts as on.
  const isOn = (name: string) => wishes[name] !== false;
  // A missing or null time parses to NaN, and that comparison is false, so there is no quiet.
  return {
    wantsQuiet: Date.parse(String(wishes.doNotDisturbUntil)) > Date.now(),
    wantsTexts: isOn('notificationPreview'),
    wantsSound: isOn('notificationSound'),
    wantsReactions: isOn('reactionNotifications'),
    wantsOn: ({ provider }: PushTokenRow) =>
      isOn('desktopNotifications') && isOn(provider === 'fcm' ? 'mobileNotifications' : 'browserNotifications'),
  };
}
