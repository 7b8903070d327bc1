/**
 * Origins of all hosts that the settings of a build name (`VITE_…`). Pictures and media come from them directly, and
 * the page's policy lets nothing else in. A new setting that holds an address joins by itself.
 */
export function configuredOrigins(settings: Readonly<Record<string, unknown>>): string[] {
  const origins = Object.entries(settings).flatMap(([name, value]) =>
    name.startsWith('VITE_') && typeof value === 'string' && /^https?:\/\//.test(value.trim())
      ? [new URL(value.trim()).origin]
      : [],
  );
  return [...new Set(origins)];
}
