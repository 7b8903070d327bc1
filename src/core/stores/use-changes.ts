import { useState } from 'react';
import { createStore, useStore } from 'zustand';
import { createChanges } from './changes';

/** Data of the service that a single screen shows, and the user's changes to them. */
export function useChanges<T>(first: T) {
  const [{ store, changes }] = useState(() => createState(first));
  return [useStore(store), changes] as const;
}

function createState<T>(first: T) {
  const store = createStore<T>(() => first);
  const show = (state: T) => store.setState(state, true);
  const changes = createChanges<T>({ read: store.getState, show });
  return {
    store,
    changes: {
      ...changes,
      /** What the screen shows at this moment. */
      read: store.getState,
    },
  };
}
