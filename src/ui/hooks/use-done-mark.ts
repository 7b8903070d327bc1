import { useEffect, useState } from 'react';

/** The last finished action, for a limited time. Buttons and rows use it to show the success. */
export function useDoneMark<Thing extends string>(shownMs: number): [Thing | null, (thing: Thing) => void] {
  const [mark, setMark] = useState<{ thing: Thing } | null>(null);
  useEffect(() => {
    if (!mark) return;
    const timer = setTimeout(() => setMark(null), shownMs);
    return () => clearTimeout(timer);
  }, [mark, shownMs]);
  return [mark?.thing ?? null, (thing) => setMark({ thing })];
}
