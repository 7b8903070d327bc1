import { runWhenIdle } from '../platform/idle';
import { keepTrying } from './on-return';
import { onSessionStart } from './session';

/** For work that lasts as long as a session: `load` brings what starts it, once the page has time for that. */
export function duringSession(load: () => Promise<() => () => void>): void {
  onSessionStart(() => {
    let stop: (() => void) | undefined;
    let isOver = false;
    runWhenIdle(async () => {
      const start = await keepTrying(load);
      if (!isOver) stop = start();
    });
    return () => {
      isOver = true;
      stop?.();
    };
  });
}
