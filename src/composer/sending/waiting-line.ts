/** Sends the messages of one chat one after the other, so that they arrive in the order in which they were written. */

import { errorStatus } from '../../core/api/api-errors';
import { getSocket } from '../../core/connection/socket';
import { onAppEvent } from '../../core/events';
import { hearWithin } from '../../core/hear-within';
import { pause } from '../../platform/browser/pause';
import { isRetryableSendError, MAX_TRIES, withAttempts } from './send-retry';

interface Place {
  tries: number;
  /** Attempts that were made as soon as the connection returned. A limited number of them does not count. */
  earlyTries: number;
  error?: unknown;
}

interface Line {
  places: Set<Place>;
  /** Resolves when the last message of the line is done. */
  end: Promise<void>;
}

interface Turn<T> {
  attempt: () => Promise<T>;
  /** Returns false when the message no longer has to be sent. */
  isWanted: () => boolean;
}

const TRIES_ALONE = 3;

const lines = new Map<string, Line>();

/**
 * Waits for the earlier messages, and then tries up to ten times. Each pause is one second longer than the last.
 * Returns null when the message is no longer wanted.
 */
export async function tryInTurn<T>(chatId: string, turn: Turn<T>): Promise<T | null> {
  const line = lines.get(chatId) ?? { places: new Set(), end: Promise.resolve() };
  const place = newPlace();
  const before = line.end;
  let leave = () => {};
  line.end = new Promise((resolve) => {
    leave = resolve;
  });
  line.places.add(place);
  lines.set(chatId, line);
  try {
    await before;
    return await tryRepeatedly(line, place, turn, leave);
  } finally {
    line.places.delete(place);
    if (line.places.size === 0) lines.delete(chatId);
    leave();
  }
}

async function tryRepeatedly<T>(
  line: Line,
  place: Place,
  { attempt, isWanted }: Turn<T>,
  letOthersPass: () => void,
): Promise<T | null> {
  while (isWanted()) {
    if (place.tries >= MAX_TRIES) throw withAttempts(place.error, place.tries);
    place.tries += 1;
    try {
      const result = await attempt();
      // The connection works, so earlier failures without a connection no longer count.
      for (const other of line.places) if (isConnectionError(other.error)) Object.assign(other, newPlace());
      return result;
    } catch (error) {
      if (!isRetryableSendError(error)) throw withAttempts(error, place.tries);
      place.error = error;
      const isOffline = isConnectionError(error);
      // A message that the service cannot store must not hold up the later ones.
      if (!isOffline && place.tries >= TRIES_ALONE) letOthersPass();
      const isLast = place.tries >= MAX_TRIES;
      const isBack = !isLast && (await (isOffline ? pauseUntilConnected : pause)(1000 * place.tries));
      if (isBack && place.earlyTries < MAX_TRIES) {
        place.earlyTries += 1;
        place.tries -= 1;
      } else if (isOffline) {
        countForOthers(line, place);
      }
    }
  }
  return null;
}

const isConnectionError = (error: unknown): boolean => errorStatus(error) === undefined;

const newPlace = (): Place => ({ tries: 0, earlyTries: 0 });

/**
 * A missing connection affects all waiting messages. So this attempt counts for each of them. Otherwise the last
 * message would wait for ten attempts of every earlier one.
 */
function countForOthers(line: Line, failed: Place): void {
  for (const place of line.places) {
    if (place === failed) continue;
    place.tries += 1;
    place.error = failed.error;
  }
}

/** Waits for this time, or until the connection returns. Returns true when the connection has returned. */
export const pauseUntilConnected = (ms: number): Promise<boolean> => hearWithin(ms, onConnection);

function onConnection(listener: () => void): () => void {
  const socket = getSocket();
  const stopListening = onAppEvent('chat-app-online', listener);
  socket.on('connect', listener);
  window.addEventListener('online', listener);
  return () => {
    stopListening();
    socket.off('connect', listener);
    window.removeEventListener('online', listener);
  };
}
