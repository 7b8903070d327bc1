import { toTrimmedString } from './values';

/**
 * Compares the version name of a package with that of the installed app. The result is positive if the package is newer,
 * and negative if it is older. Letters mark versions before a release: 1.2 is newer than 1.2beta.
 */
export function compareAppVersions(name: string, installed: string): number {
  const parts = partsOf(name);
  const installedParts = partsOf(installed);
  for (let index = 0; index < Math.max(parts.length, installedParts.length); index += 1) {
    const difference = compareParts(parts[index], installedParts[index]);
    if (difference !== 0) return difference;
  }
  return 0;
}

/** The name without the "v" that release tags often have. */
export const normalizeVersionName = (name: unknown): string => toTrimmedString(name).replace(/^v/i, '');

const partsOf = (name: string): (number | string)[] =>
  (normalizeVersionName(name).match(/\d+|[a-z]+/gi) ?? []).map((part) =>
    /\d/.test(part) ? Number(part) : part.toLowerCase(),
  );

/** A missing part counts as 0, so 1.2 equals 1.2.0. */
function compareParts(part: number | string = 0, other: number | string = 0): number {
  if (typeof part === 'number' && typeof other === 'number') return part - other;
  if (typeof part === 'number') return 1;
  if (typeof other === 'number') return -1;
  return part.localeCompare(other);
}
