import { type ComponentType, useSyncExternalStore } from 'react';

interface LateState<P> {
  Component?: ComponentType<P>;
  error?: unknown;
}

/**
 * A component whose code is loaded when it is first shown, or before that by `preload`. It appears as soon as its code
 * is there; React would hold back whatever suspended for up to 300 ms. Until then something else may stand there.
 */
export function late<P extends object>(load: () => Promise<ComponentType<P>>, Waiting?: ComponentType) {
  let state: LateState<P> = {};
  let loading: Promise<void> | undefined;
  const listeners = new Set<() => void>();

  const settle = (next: LateState<P>) => {
    state = next;
    for (const listener of listeners) listener();
  };
  const preload = () => {
    loading ??= load().then(
      (Component) => settle({ Component }),
      (error: unknown) => settle({ error }),
    );
    return loading;
  };
  const subscribe = (listener: () => void) => {
    listeners.add(listener);
    return () => void listeners.delete(listener);
  };

  function Late(props: P) {
    const { Component, error } = useSyncExternalStore(subscribe, () => state);
    if (error) throw error;
    if (Component) return <Component {...props} />;
    void preload();
    return Waiting ? <Waiting /> : null;
  }
  return Object.assign(Late, { preload });
}
