import { useLayoutEffect, useRef, useState } from 'react';

type Callbacks = Record<string, (...values: never[]) => void>;

/**
 * Callbacks for parts that are only drawn again when their own data change: the same ones for as long as the component
 * lives, which do what the ones of its last drawing do.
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
