/**
 * Origins of all hosts that the settings of a build name (`VITE_…`). Pictures and media come from them directly, and
 * the page's policy allows no other hosts. A new setting with an address is included automatically.
 */
export function configuredOrigins(settings: Readonly<Record<string, unknown>>): string[] {
  const addresses = Object.entries(settings)
    .filter(([name, value]) => name.startsWith('VITE_') && typeof value === 'string')
    .flatMap(([, value]) => String(value).split(','))
    .map((address) => address.trim())
    .filter((address) => /^https?:\/\//.test(address));
  return [...new Set(addresses.map((address) => new URL(address).origin))];
}
