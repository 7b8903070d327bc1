import type { SettingsActions } from '../core/api/use-settings-actions';

type Flag =
  | 'largeEmoji'
  | 'showStatusCounts'
  | 'autoRetryFailedMessages'
  | 'linkPreviews'
  | 'confirmBeforeDelete'
  | 'readReceipts'
  | 'typingIndicators';

/** The state and the action of a switch for an on/off setting. */
export function switchOf({ settings, updateExtended }: SettingsActions, flag: Flag, byDefault: boolean) {
  return {
    on: (settings?.extendedSettings?.[flag] ?? byDefault) === true,
    disabled: !settings,
    onChange: (on: boolean) => updateExtended(flag, on),
  };
}
