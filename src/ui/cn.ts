type ClassPart = string | number | boolean | null | undefined | ClassPart[] | { [name: string]: unknown };

/** Joins class names. A map adds the names whose value is true. Empty values are skipped. */
export function cn(...parts: ClassPart[]): string {
  const names: (string | number)[] = [];
  for (const part of parts) {
    if (!part || part === true) continue;
    if (typeof part !== 'object') names.push(part);
    else if (Array.isArray(part)) names.push(cn(...part));
    else names.push(...Object.keys(part).filter((name) => part[name]));
  }
  return names.filter(Boolean).join(' ');
}
