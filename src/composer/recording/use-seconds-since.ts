import { useEffect, useState } from 'react';

/** Whole seconds since this time; 0 when it is missing. */
export function useSecondsSince(moment: number | undefined): number {
  const [now, setNow] = useState(0);
  useEffect(() => {
    if (moment === undefined) return;
    const timer = setInterval(() => setNow(Date.now()), 200);
    return () => clearInterval(timer);
  }, [moment]);
  return moment === undefined ? 0 : Math.max(0, Math.floor((now - moment) / 1000));
}
