import { useSwitch } from '../../core/stores/switches';
import { useMediaQuery } from './use-media-query';

/**
 * Whether films without sound play by themselves, for example stickers. They stand still while the device saves power,
 * and for people who asked their system for less movement.
 */
export function useSilentFilms(): boolean {
  const isSaving = useSwitch('powerSaving');
  const isCalm = useMediaQuery('(prefers-reduced-motion: reduce)');
  return !isSaving && !isCalm;
}
