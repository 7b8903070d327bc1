/**
 * Components whose code is loaded when it is needed. One line makes one, and it is used like any other component:
 *
 *   const ContactsPanel = late(() => import('./ContactsPanel').then((module) => module.ContactsPanel), Waiting);
 *
 * - `late(load, Waiting)` fills a place: a page, a pane, a section. `Waiting` keeps the place in its final shape and gets
 *   the same props, so that it can show what is known already, such as a name. `waitingList('Контакты')` makes one with
 *   a header and rows; without any there are rows alone.
 * - `lateDialog(load)` opens over the page by a press, and has `onClose`.
 * - `lateExtra(load)` comes by itself, and nobody misses it until it does.
 *
 * Code that fails to load is forgotten and asked for again: by "Повторить", when the component is shown the next time,
 * and when the user or the network returns. The failure shows in the component's own place, with a way out where the
 * component has `onBack` or `onClose`. What is no component loads by `keepTrying(() => import(…))`, and what a press
 * asks for by `runLate(() => import(…), (module) => …)`.
 */

import { type ComponentType, useEffect, useEffectEvent, useSyncExternalStore } from 'react';
import { runWhenIdle } from '../../platform/idle';
import { nextReturn } from '../../core/on-return';
import { showInAppToast } from './in-app-toast';
import { type FailureProps, LoadFailure } from './LoadFailure';
import { WaitingRows } from './WaitingList';

type Load<P> = () => Promise<ComponentType<P>>;

interface LateState<P> {
  Component?: ComponentType<P>;
  failure?: { error: unknown };
}

/**
 * A component that fills a place of the page, loaded when it is first shown or before that by `preload`. It appears as
 * soon as its code is there; React would hold back whatever suspended for up to 300 ms.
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
    loading ??= load().then(
      (Component) => settle({ Component }),
      (error: unknown) => {
        loading = undefined;
        settle({ failure: { error } });
        if (listeners.size === 0) state = {};
        void nextReturn().then(preload);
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
      // Whoever comes next has not seen it fail.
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

/** The same for a dialog. When its code cannot be loaded, the page below stays as it is and the user is told. */
export const lateDialog = <P extends { onClose: () => void }>(load: Load<P>) => late<P>(load, Nothing, NotOpened);

/** The same for what appears by itself: its code waits until the page has nothing better to do. */
export const lateExtra = <P extends object>(load: Load<P>) =>
  late<P>(
    async () => {
      await new Promise<void>((resolve) => runWhenIdle(resolve));
      return load();
    },
    Nothing,
    Nothing,
  );

/** For places that are better empty until their part is there. */
export const Nothing = () => null;

/** Does what a press asked for as soon as its code is there, or tells the user that it cannot be loaded. */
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
