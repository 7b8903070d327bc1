/**
 * Holds up to 500 message ids in a set, and an id beyond that pushes out the one added first.
 */
const MAX_IDS = 500;

/** Remembers the most recently added ids. */
export class RecentIds {
  private readonly ids = new Set<number>();

  has = (id: number): boolean => this.ids.has(id);

  add(id: number): void {
    this.ids.add(id);
    // A set iterates in insertion order, so its first value is the oldest; adding a known id again
    // does not move it.
    const [oldest] = this.ids;
    if (this.ids.size > MAX_IDS && oldest !== undefined) this.ids.delete(oldest);
  }
}
