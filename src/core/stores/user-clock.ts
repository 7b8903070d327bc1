/** Times of day as the user wants to read them: "21:05", or "9:05 PM" with the twelve-hour clock. */

import { readLocalValue, storeLocalValue } from '../../platform/browser/local-storage';
import { useSettingsStore } from './settings-store';
import { clockTimeLabel, formatTimeDisplay } from '../text/times';

type SettingsState = ReturnType<typeof useSettingsStore.getState>;

/** The last known clock, for the time before the settings have loaded. */
const KEY = 'chat-clock';
let lastFormat = readLocalValue(KEY);

useSettingsStore.subscribe(({ settings }) => {
  const format = settings?.timeFormat ?? lastFormat;
  if (format !== lastFormat) storeLocalValue(KEY, (lastFormat = format));
});

/** For views that change at once with the setting: `useSettingsStore(isTwelveHourClock)`. */
export const isTwelveHourClock = ({ settings }: SettingsState = useSettingsStore.getState()): boolean =>
  (settings ? settings.timeFormat : lastFormat) === '12';

/** The local time of day. Empty if the value is no time. */
export const userTimeLabel = (time: unknown): string => formatTimeDisplay(clockTimeLabel(time), isTwelveHourClock());
