/**
 * Components whose code loads when it is needed. They are used like any other component:
 *
 *   const ContactsPanel = late(() => import('./ContactsPanel').then((module) => module.ContactsPanel), Waiting);
 *
 * - `late(load, Waiting)` is for parts with a fixed place: a page, a pane, a section. While the code loads, `Waiting`
 *   keeps the place. It gets the same props, so that it can show known data such as a name. By default, it shows rows;
 *   `waitingList('Контакты')` adds a header.
 * - `lateDialog(load)` is for dialogs and menus that open after a press. They must have `onClose`, which is also called if
 *   the user goes on to something else before the code has loaded.
 * - `lateExtra(load)` is for parts that appear by themselves and may come later.
 *
 * After a failure, the code loads again when the user presses "Повторить", when the component is shown the next time,
 * and when the user or the network returns. The place of the component shows the failure, with a button for leaving if
 * the component has `onBack` or `onClose`. Code without a component loads with `keepTrying(() => import(…))`, and after
 * a press with `runLate(() => import(…), (module) => …)`.
 */

import { type ComponentType, useEffect, useEffectEvent, useSyncExternalStore } from 'react';
import { runWhenIdle } from '../../platform/browser/idle';
import { nextReturn } from '../../core/on-return';
import { beginOpening } from '../../core/opening';
import { showInAppToast } from './in-app-toast';
import { type FailureProps, LoadFailure } from './LoadFailure';
import { WaitingRows } from './WaitingList';

type Load<P> = () => Promise<ComponentType<P>>;

interface LateState<P> {
  Component?: ComponentType<P>;
  failure?: { error: unknown };
}

/**
 * A component that loads when it is first shown, or earlier with `preload`. It appears as soon as its code has loaded.
 * React's own `lazy` could delay it by up to 300 ms.
 */
export function late<P extends object>(
  load: Load<P>,
  Waiting: ComponentType<NoInfer<P>> | ComponentType = WaitingRows,
  Failed: ComponentType<NoInfer<P> & FailureProps> = LoadFailure,
) {
  const Placeholder = Waiting as ComponentType<P>;
  let state: LateState<P> = {};
  let loading: Promise<void> | undefined;
  const listeners = new Set<() => void>();

  const settle = (next: LateState<P>) => {
    state = next;
    for (const listener of listeners) listener();
  };
  const preload = () => {
    const isBack = nextReturn();
    loading ??= load().then(
      (Component) => settle({ Component }),
      (error: unknown) => {
        loading = undefined;
        settle({ failure: { error } });
        if (listeners.size === 0) state = {};
        void isBack.then(preload);
      },
    );
    return loading;
  };
  const reset = () => {
    settle({});
    void preload();
  };
  const subscribe = (listener: () => void) => {
    listeners.add(listener);
    return () => {
      listeners.delete(listener);
      // The next component has not shown the failure yet, so it must try again.
      if (listeners.size === 0 && state.failure) state = {};
    };
  };

  function Late(props: P) {
    const { Component, failure } = useSyncExternalStore(subscribe, () => state);
    if (Component) return <Component {...props} />;
    if (failure) return <Failed {...props} error={failure.error} reset={reset} />;
    void preload();
    return <Placeholder {...props} />;
  }
  return Object.assign(Late, { preload });
}

/** Like `late`, for a dialog. If the code does not load, the page stays as it is and the user sees a message. */
export const lateDialog = <P extends { onClose: () => void }>(load: Load<P>) => late<P>(load, Awaited, NotOpened);

/** A dialog that comes late must not take the words of somebody who has gone on writing. */
function Awaited({ onClose }: { onClose: () => void }) {
  const giveUp = useEffectEvent(onClose);
  useEffect(() => {
    const opening = beginOpening();
    const handleEnd = () => giveUp();
    opening.signal.addEventListener('abort', handleEnd);
    return () => {
      opening.signal.removeEventListener('abort', handleEnd);
      opening.abort();
    };
  }, []);
  return null;
}

/** Like `late`, for parts that appear by themselves. Their code loads when the page is idle. */
export const lateExtra = <P extends object>(load: Load<P>, Waiting: ComponentType = Nothing) =>
  late<P>(
    async () => {
      await new Promise<void>((resolve) => runWhenIdle(resolve));
      return load();
    },
    Waiting,
    Nothing,
  );

/** For places that should stay empty until their part has loaded. */
export const Nothing = () => null;

/** Loads code after a press and runs it. If the code does not load, the user sees a message. */
export async function runLate<M>(load: () => Promise<M>, run: (module: M) => unknown): Promise<void> {
  const module = await load().catch(tellOfLoss);
  if (module) await run(module);
}

function NotOpened({ onClose }: { onClose: () => void }) {
  const giveUp = useEffectEvent(() => {
    tellOfLoss();
    onClose();
  });
  useEffect(() => giveUp(), []);
  return null;
}

function tellOfLoss(): void {
  const body = 'Проверьте подключение и попробуйте ещё раз';
  showInAppToast({ title: 'Не удалось открыть', body, tone: 'error' });
}
