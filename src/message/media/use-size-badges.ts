import { useDeveloperMode } from '../../core/developer-mode';
import { useSettingsStore } from '../../core/stores/settings-store';

/** Whether media tell their size: whoever shows them decides, else the settings of developers. */
export function useShowMediaSizeBadges(decided?: boolean): boolean {
  const isWanted = useSettingsStore(({ settings }) => settings?.extendedSettings?.showMediaSizeBadges ?? false);
  const isDeveloper = useDeveloperMode();
  return decided ?? (isWanted && isDeveloper);
}
