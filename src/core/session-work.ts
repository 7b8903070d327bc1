import { runWhenIdle } from '../platform/browser/idle';
import { keepTrying } from './on-return';
import { onSessionStart } from './session';

type Start = (userId: string) => () => void;

/** For work that lasts as long as a session. `load` imports its start function once the page is idle. */
export function duringSession(load: () => Promise<Start>): void {
  onSessionStart((userId) => startWhenIdle(load, userId));
}

/** Like `duringSession`, for one session. Returns a function that ends the work, even if it has not started yet. */
export function startWhenIdle(load: () => Promise<Start>, userId: string): () => void {
  let stop: (() => void) | undefined;
  let isOver = false;
  runWhenIdle(async () => {
    const start = await keepTrying(load);
    if (!isOver) stop = start(userId);
  });
  return () => {
    isOver = true;
    stop?.();
  };
}
