import { isPageForeground } from '../../core/connection/foreground';
import { useLockStore } from './lock-store';

/** Whether the user sees the app: it is in front, and no passcode lock covers it. */
export const isUserLooking = (): boolean => isPageForeground() && !useLockStore.getState().locked;
