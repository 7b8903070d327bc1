/** A page of notes may have been asked for before a change and arrive after it: it must not bring the old note back. */

let moment = 0;
const changedAt = new Map<string, number>();

/** Notes that something was sent or deleted. */
export function markNoteChanged(serverId: string): void {
  changedAt.set(serverId, (moment += 1));
}

/** The returned check tells whether a note has changed since this call. */
export function watchNoteChanges(): (serverId: string) => boolean {
  const start = moment;
  return (serverId) => (changedAt.get(serverId) ?? 0) > start;
}
