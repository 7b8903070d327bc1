import { runWhenIdle } from '../platform/idle';
import { keepTrying } from './on-return';
import { onSessionStart } from './session';

type Start = (userId: string) => () => void;

/** For work that lasts as long as a session: `load` brings what starts it, once the page has time for that. */
export function duringSession(load: () => Promise<Start>): void {
  onSessionStart((userId) => startWhenIdle(load, userId));
}

/** The same for one session; returns the function that ends the work, whether or not it has begun. */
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
