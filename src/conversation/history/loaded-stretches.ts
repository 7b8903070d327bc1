/** Which parts of a history are loaded. After a jump to an old message, messages are missing between two of them. */

import { compareMessageIds } from '../../core/text/ids';

/** Loaded messages that follow each other without a gap. */
export interface Stretch {
  oldestId: string;
  /** Null for the stretch that goes on to the newest message, whatever still comes. */
  newestId: string | null;
  /** Names the page before it; null at the start of the history. */
  cursor: string | null;
}

/** The stretches with one more, oldest first; those that touch become one. */
export function addStretch(stretches: readonly Stretch[], added: Stretch): Stretch[] {
  const before = stretches.filter((stretch) => endsBefore(stretch, added));
  const after = stretches.filter((stretch) => endsBefore(added, stretch));
  const touching = stretches.filter((stretch) => !before.includes(stretch) && !after.includes(stretch));
  return [...before, touching.reduce(join, added), ...after];
}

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
