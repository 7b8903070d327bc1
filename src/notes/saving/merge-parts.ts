import { diffArrays } from 'diff';

export type Parts = readonly string[];

/** Three versions of a text, or of one place in it. `own` and `theirs` were both made from `base`. */
export interface Versions {
  base: Parts;
  own: Parts;
  theirs: Parts;
}

/** Beyond this number of differences, a comparison would take too long. The whole text then counts as changed. */
const MOST_DIFFERENCES = 1000;

/** Makes the changes of both sides. Where both have changed the same parts, `settle` decides. */
export function mergeParts({ base, own, theirs }: Versions, settle: (place: Versions) => Parts): Parts {
  const [ownChanges, theirChanges] = [changesOf(base, own), changesOf(base, theirs)];
  const merged = groupColliding([...theirChanges, ...ownChanges]).map((group) => {
    const [only] = group;
    if (only && group.length === 1) return only;
    const start = Math.min(...group.map((change) => change.start));
    const end = Math.max(...group.map((change) => change.end));
    const versionOf = (side: readonly Change[]) =>
      withChanges(
        base,
        side.filter((change) => group.includes(change)),
        { start, end },
      );
    const place = { base: base.slice(start, end), own: versionOf(ownChanges), theirs: versionOf(theirChanges) };
    return { start, end, parts: settle(place) };
  });
  return withChanges(base, merged);
}

/** Both lists, one after the other. What they have in common stays once. */
export const joinParts = (first: Parts, second: Parts): Parts => compare(first, second).flatMap(({ value }) => value);

interface Range {
  start: number;
  end: number;
}

/** Replaces a range of the base with other parts. */
interface Change extends Range {
  parts: Parts;
}

/** The pieces that both lists have, and those that only one has, in their order. */
function compare(before: Parts, after: Parts) {
  const [one, other] = [[...before], [...after]];
  const whole = [
    { removed: true, added: false, value: one },
    { removed: false, added: true, value: other },
  ];
  return diffArrays(one, other, { maxEditLength: MOST_DIFFERENCES }) ?? whole;
}

/** The changes that make `version` of the base, in their order. */
export function changesOf(base: Parts, version: Parts): Change[] {
  const changes: Change[] = [];
  let at = 0;
  let isChanging = false;
  for (const { added, removed, value } of compare(base, version)) {
    const end = added ? at : at + value.length;
    if (added || removed) {
      // What was removed and what came in its place are two pieces.
      const before = isChanging ? changes.pop() : undefined;
      const parts = [...(before?.parts ?? []), ...(added ? value : [])];
      changes.push({ start: before?.start ?? at, end, parts });
    }
    isChanging = added || removed;
    at = end;
  }
  return changes;
}

/** Returns the parts in a range of the base after the changes, which are in their order. */
function withChanges(base: Parts, changes: readonly Change[], { start, end }: Range = { start: 0, end: base.length }) {
  let at = start;
  const pieces = changes.flatMap((change) => {
    const unchanged = base.slice(at, change.start);
    at = change.end;
    return [unchanged, change.parts];
  });
  return [...pieces, base.slice(at, end)].flat();
}

/** Sorts the changes of both sides by place. Those that concern the same parts come together. */
function groupColliding(changes: readonly Change[]): Change[][] {
  const groups: Change[][] = [];
  for (const change of changes.toSorted((a, b) => a.start - b.start || a.end - b.end)) {
    const last = groups.at(-1);
    if (last?.some((other) => isColliding(other, change))) last.push(change);
    else groups.push([change]);
  }
  return groups;
}

/** Changes that only touch do not collide, but two additions at the same place do. */
const isColliding = (a: Range, b: Range): boolean =>
  (a.start < b.end && b.start < a.end) || (a.start === b.start && a.end === b.end);
