import { useDeveloperMode } from '../../core/developer-mode';
import { useSettingsStore } from '../../core/stores/settings-store';

/** Whether media show their size. Without a given value, the developer settings decide. */
export function useShowMediaSizeBadges(decided?: boolean): boolean {
  const isWanted = useSettingsStore(({ settings }) => settings?.extendedSettings?.showMediaSizeBadges ?? false);
  const isDeveloper = useDeveloperMode();
  return decided ?? (isWanted && isDeveloper);
}
