import { useNow } from './use-now';

const inAMinute = (now: Date): number => now.getTime() + 60_000;

/** The current time. The component renders again every minute. */
export const useMinute = (): number => useNow(inAMinute).getTime();
