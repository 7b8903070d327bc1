import { useEffect, useState } from 'react';

/** What has just been done, for a while: for buttons and rows that say so themselves. */
export function useDoneMark<Thing extends string>(shownMs: number): [Thing | null, (thing: Thing) => void] {
  const [mark, setMark] = useState<{ thing: Thing } | null>(null);
  useEffect(() => {
    if (!mark) return;
    const timer = setTimeout(() => setMark(null), shownMs);
    return () => clearTimeout(timer);
  }, [mark, shownMs]);
  return [mark?.thing ?? null, (thing) => setMark({ thing })];
}
