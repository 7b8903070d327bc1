import { useEffect, useState } from 'react';
import { onReturn } from '../../core/on-return';

const LOOK_EVERY_MS = 60_000;

/**
 * The time by which days, hours and ends are shown. Renders again at the next change, and after a flight. Timers stand
 * still while the device sleeps, so the clock is also read when the user returns, and now and then.
 */
export function useNow(nextChangeAt: (now: Date) => number): Date {
  const [now, setNow] = useState(() => new Date());

  useEffect(() => {
    const zone = now.getTimezoneOffset();
    let timer: ReturnType<typeof setTimeout>;
    const look = () => {
      clearTimeout(timer);
      const wait = nextChangeAt(now) - Date.now();
      const isSetBack = Date.now() < now.getTime();
      if (wait <= 0 || isSetBack || now.getTimezoneOffset() !== zone) setNow(new Date());
      else timer = setTimeout(look, Math.min(wait, LOOK_EVERY_MS));
    };
    look();
    const stopListening = onReturn(look);
    return () => {
      clearTimeout(timer);
      stopListening();
    };
  }, [now, nextChangeAt]);

  return now;
}
