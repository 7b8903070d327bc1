import type { SettingsActions } from '../core/api/use-settings-actions';

type Flag =
  | 'largeEmoji'
  | 'showStatusCounts'
  | 'autoRetryFailedMessages'
  | 'linkPreviews'
  | 'confirmBeforeDelete'
  | 'readReceipts'
  | 'typingIndicators';

/** State and action of the switch for a setting that is on or off. */
export function switchOf({ settings, updateExtended }: SettingsActions, flag: Flag, byDefault: boolean) {
  return {
    on: (settings?.extendedSettings?.[flag] ?? byDefault) === true,
    disabled: !settings,
    onChange: (on: boolean) => updateExtended(flag, on),
  };
}
