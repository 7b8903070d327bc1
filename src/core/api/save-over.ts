import { createTurns } from '../stores/turns';

/** Lets the saves of a record follow each other, also after the user has left its page and returned. */
export const saves = createTurns();

/** The time limit of their requests. Without it, a save that gets no answer would hold up the next one for ever. */
export const SAVE_LIMIT_MS = 30_000;

/** For reading a record before its save. A copy in the browser's cache may lack what the user has changed a moment ago. */
export const READ_LATEST = { timeout: SAVE_LIMIT_MS, cache: 'no-store' } as const;

/**
 * Saves a change of a record that the service takes only as a whole. The page may know an old record, so the change is
 * made to the latest one: otherwise it would undo what other devices have saved since. For the same reason, it waits for
 * the earlier saves of this page under the same `name`.
 *
 * `change` sets values and never toggles them. Fails and sends nothing if the latest record cannot be read: `read` must
 * refuse an answer without it (`required` in `reply-body.ts`).
 */
export const saveOver = <Latest, Sent, Saved>(
  name: string,
  read: () => Promise<Latest>,
  change: (latest: Latest) => Sent,
  write: (record: Sent) => Promise<Saved>,
): Promise<Saved> => saves.take([name], async () => write(change(await read())));
