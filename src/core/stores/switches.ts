/*
 * Looks up on/off settings in the block of the user's settings that holds them, with the defaults
 * as a fallback.
 */
import { EXTENDED_SWITCHES, GENERAL_SWITCHES, KEYBOARD_SWITCHES } from '../records/switches';
import type { Settings } from '../records/user';
import { useSettingsStore } from './settings-store';

const DEFAULTS = { ...GENERAL_SWITCHES, ...KEYBOARD_SWITCHES, ...EXTENDED_SWITCHES };

type SwitchName = keyof typeof DEFAULTS;

/** Whether a setting is on. For views that change at once with it, there is `useSwitch`. */
export function isSwitchOn(
  name: SwitchName,
  { settings }: { settings: Settings | null } = useSettingsStore.getState(),
): boolean {
  const stored = settings && blockOf(settings, name)?.[name];
  // A stored false is kept. The default applies while the settings are null, or when the block or
  // a boolean in it is missing.
  return typeof stored === 'boolean' ? stored : DEFAULTS[name];
}

/**
 * The selector returns a plain boolean, so other changes of the settings do not render the view
 * again.
 */
export const useSwitch = (name: SwitchName): boolean => useSettingsStore((state) => isSwitchOn(name, state));

function blockOf(settings: Settings, name: SwitchName): Record<string, unknown> | undefined {
  if (name in GENERAL_SWITCHES) return settings;
  return name in KEYBOARD_SWITCHES ? settings.keyboardSettings : settings.extendedSettings;
}
