import { useLayoutEffect, useRef, useState } from 'react';

type Callbacks = Record<string, (...values: never[]) => void>;

/**
 * Returns functions that stay the same while the component lives, and always call the latest callbacks. Components that
 * receive them render again only when their data change.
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
