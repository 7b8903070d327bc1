/** A file of its own, because the first load needs nothing else of `use-composer-focus.ts`. */

let lead: (() => void) | null = null;

/** Leads to the composer of the open chat, or to the notice in its place. */
export const returnToWriting = (): void => lead?.();

/** Says what leads there from now on. Returns a function that ends this. */
export function noteWayToWriting(way: () => void): () => void {
  lead = way;
  return () => {
    if (lead === way) lead = null;
  };
}
