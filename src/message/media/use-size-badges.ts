import { useDeveloperMode } from '../../core/developer-mode';
import { useSwitch } from '../../core/stores/switches';

/** Whether media show their size. Without a given value, the developer settings decide. */
export function useShowMediaSizeBadges(decided?: boolean): boolean {
  const isWanted = useSwitch('showMediaSizeBadges');
  const isDeveloper = useDeveloperMode();
  return decided ?? (isWanted && isDeveloper);
}
