import { isPageForeground } from '../../core/connection/foreground';
import { useLockStore } from './lock-store';

/** Whether the user sees the app: it must be in front and unlocked. */
export const isUserLooking = (): boolean => isPageForeground() && !useLockStore.getState().locked;
