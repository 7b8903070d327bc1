import { useLayoutEffect, useRef, useState } from 'react';

type Callbacks = Record<string, (...values: never[]) => void>;

/**
 * Callbacks for rows that are only drawn again when their chat changes: the same ones for as long as the list lives,
 * which do what the ones of its last drawing do.
 */
export function useStableCallbacks<Group extends { [name in keyof Group]: Callbacks[string] }>(
  callbacks: Group,
): Group {
  const latest = useRef(callbacks);
  useLayoutEffect(() => {
    latest.current = callbacks;
  });

  const [stable] = useState(() => {
    const names = Object.keys(callbacks) as (keyof Group)[];
    return Object.fromEntries(
      names.map((name) => [name, (...values: never[]) => latest.current[name](...values)]),
    ) as Group;
  });
  return stable;
}
