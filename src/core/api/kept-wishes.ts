/**
 * What the user wants the service to know, although it may have to wait for the line or for the next page: "this chat is
 * read", "this is my draft". Of the wishes about one thing only the latest counts.
 *
 *   const tell = createKeptWishes();
 *   await tell(chatId, { send: () => markRead(chatId, id), stillHolds: () => isStillRead(chatId, id) });
 */

import { nextChance } from '../on-return';
import { createTurns } from '../stores/turns';
import { isRefused } from './api-errors';

interface Wish {
  /** `isLate` says that the wish has waited. */
  send: (isLate: boolean) => Promise<void>;
  /**
   * Asks the service whether a wish that has waited still holds. Meanwhile the user may have decided otherwise on another
   * device. Missing if `send` finds that out by itself.
   */
  stillHolds?: () => Promise<boolean>;
  /** Called when the wish has to wait. Stores it for the next page. */
  onDelay?: () => void;
  /** Called when the service has accepted or refused the wish, or when it no longer holds. */
  onEnd?: () => void;
}

const FIRST_PAUSE_MS = 2500;
/** A service that was in trouble gives no sign when it is back. */
const PAUSE_MS = 15_000;

/**
 * The returned function tells the service, after the earlier wishes about the same thing. `isOld` is for wishes of an earlier
 * page. Fails after the second attempt, but goes on until the service accepts or refuses the wish.
 */
export function createKeptWishes() {
  const latest = new Map<string, Wish>();
  const turns = createTurns();

  return async (thing: string, wish: Wish, isOld = false): Promise<void> => {
    latest.set(thing, wish);
    const isLatest = () => latest.get(thing) === wish;
    const end = () => {
      if (!isLatest()) return;
      latest.delete(thing);
      wish.onEnd?.();
    };
    const attempt = (isLate: boolean) =>
      turns.take([thing], async () => {
        const holds = !isLate || !isLatest() || !wish.stillHolds || (await wish.stillHolds());
        if (holds && isLatest()) await wish.send(isLate);
        end();
      });
    const attemptAfter = async (pauseMs: number) => {
      if (isLatest()) wish.onDelay?.();
      await nextChance(pauseMs);
      await attempt(true);
    };
    const goOn = (error: unknown): unknown => (isRefused(error) ? end() : attemptAfter(PAUSE_MS).catch(goOn));

    try {
      await attempt(isOld).catch(() => attemptAfter(FIRST_PAUSE_MS));
    } catch (error) {
      void goOn(error);
      throw error;
    }
  };
}
