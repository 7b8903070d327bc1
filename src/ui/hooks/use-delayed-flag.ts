import { useEffect, useState } from 'react';

/** Becomes true when the key has stayed the same for the delay, so that short waits show nothing. Null means no key. */
export function useDelayedFlag(key: string | null, delay = 1500): boolean {
  const [stoodKey, setStoodKey] = useState<string | null>(null);

  useEffect(() => {
    if (key === null) return;
    const timer = setTimeout(() => setStoodKey(key), delay);
    return () => {
      clearTimeout(timer);
      setStoodKey(null);
    };
  }, [key, delay]);

  return key !== null && stoodKey === key;
}
