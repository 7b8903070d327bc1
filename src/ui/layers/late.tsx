import { type ComponentType, useEffect, useEffectEvent, useSyncExternalStore } from 'react';
import { showInAppToast } from './in-app-toast';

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

/** The same for a dialog. When its code cannot be loaded, the page below stays as it is and the user is told. */
export const lateDialog = <P extends DialogProps>(load: () => Promise<ComponentType<P>>) =>
  late<P>(() => load().catch(() => NotLoaded));

interface DialogProps {
  onClose: () => void;
}

function NotLoaded({ onClose }: DialogProps) {
  const giveUp = useEffectEvent(() => {
    const body = 'Проверьте подключение и обновите страницу';
    showInAppToast({ id: 'dialog-not-loaded', chatId: '', chatName: 'Не удалось открыть', body });
    onClose();
  });
  useEffect(() => giveUp(), []);
  return null;
}
