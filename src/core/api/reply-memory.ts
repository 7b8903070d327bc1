import { isRecent } from '../is-recent';

interface ReplyMemory<T> {
  /** The remembered answer, that of a running request, or a new one. With `keep` false, nothing is remembered. */
  read(key: string, load: () => Promise<T>, keep?: boolean): Promise<T>;
  /** Forgets the answers whose keys begin with `keyStart`. A running request still answers its callers. */
  forget(keyStart: string): void;
}

/** Remembers answers for a while, and lets callers of the same moment share one request. */
export function createReplyMemory<T>(maxAgeMs: number): ReplyMemory<T> {
  const kept = new Map<string, { value: T; storedAt: number }>();
  const running = new Map<string, Promise<T>>();

  const dropExpired = () => {
    for (const [key, { storedAt }] of kept) if (!isRecent(storedAt, maxAgeMs)) kept.delete(key);
  };

  return {
    read(key, load, keep = true) {
      dropExpired();
      const entry = kept.get(key);
      if (entry) return Promise.resolve(entry.value);
      const shared = running.get(key);
      if (shared) return shared;

      const request = load()
        .then((value) => {
          if (keep && running.get(key) === request) kept.set(key, { value, storedAt: Date.now() });
          return value;
        })
        .finally(() => {
          if (running.get(key) === request) running.delete(key);
        });
      running.set(key, request);
      return request;
    },
    forget(keyStart) {
      for (const entries of [kept, running]) {
        for (const key of entries.keys()) if (key.startsWith(keyStart)) entries.delete(key);
      }
    },
  };
}
