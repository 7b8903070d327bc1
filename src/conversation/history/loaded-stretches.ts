/**
 * Keeps track of the loaded parts of a history. After a jump to an old message, messages are missing between two parts.
 */

import type { Message } from '../../core/records/message';
import { compareMessageIds, isNumericId } from '../../core/text/ids';

/** Loaded messages without a gap between them. */
export interface Stretch {
  oldestId: string;
  /** Null when the stretch contains the newest message. Later messages then belong to it too. */
  newestId: string | null;
  /** The cursor of the page before this stretch; null at the start of the history, undefined while nobody knows it. */
  cursor: string | null | undefined;
}

/** Adds a stretch. Stretches that touch are joined. The result is ordered, oldest first. */
export function addStretch(stretches: readonly Stretch[], added: Stretch): Stretch[] {
  const before = stretches.filter((stretch) => endsBefore(stretch, added));
  const after = stretches.filter((stretch) => endsBefore(added, stretch));
  const touching = stretches.filter((stretch) => !before.includes(stretch) && !after.includes(stretch));
  return [...before, touching.reduce(join, added), ...after];
}

/** Ends the stretch with the newest message at this one, or at its own first message if that is later. */
export const endAt = (stretches: readonly Stretch[], newestId: string): Stretch[] =>
  stretches.map((stretch) =>
    stretch.newestId === null ? { ...stretch, newestId: laterEnd(stretch.oldestId, newestId) } : stretch,
  );

/** The first and the last of these messages. Null when the service has none of them. */
export function rangeOf(messages: readonly Message[]) {
  const ids = messages
    .map(({ id }) => id)
    .filter(isNumericId)
    .sort(compareMessageIds);
  const [oldestId] = ids;
  const newestId = ids.at(-1);
  return oldestId && newestId ? { oldestId, newestId } : null;
}

/** Whether a message belongs to one of the stretches. */
export const isWithin = (stretches: readonly Stretch[], id: string): boolean =>
  stretches.some(
    ({ oldestId, newestId }) =>
      compareMessageIds(id, oldestId) >= 0 && (newestId === null || compareMessageIds(id, newestId) <= 0),
  );

const endsBefore = ({ newestId }: Stretch, { oldestId }: Stretch): boolean =>
  newestId !== null && compareMessageIds(newestId, oldestId) < 0;

function join(a: Stretch, b: Stretch): Stretch {
  const { oldestId, cursor } = compareMessageIds(a.oldestId, b.oldestId) <= 0 ? a : b;
  return { oldestId, cursor, newestId: laterEnd(a.newestId, b.newestId) };
}

function laterEnd(a: string | null, b: string | null): string | null {
  if (a === null || b === null) return null;
  return compareMessageIds(a, b) > 0 ? a : b;
}
