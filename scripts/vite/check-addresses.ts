import type { Plugin } from 'vite';

/** The app compares the addresses of others with these, and a path would never match. */
const HOSTS = new Set(['VITE_API_ORIGIN', 'VITE_WEB_ORIGIN', 'VITE_STORAGE_ORIGIN', 'VITE_STICKER_ORIGIN']);

/** Stops the build at a mistyped address. People would otherwise get an empty page, or an app that reaches nobody. */
export function checkAddresses(): Plugin {
  return {
    name: 'check-addresses',
    configResolved({ env }) {
      const faults = Object.entries(env).flatMap(([name, value]) => faultsOf(name, String(value)));
      if (faults.length === 0) return;
      const error = new Error(faults.join('\n'));
      error.stack = error.message; // The lines of a trace would hide it.
      throw error;
    },
  };
}

function faultsOf(name: string, value: string): string[] {
  if (!/_(?:URL|ORIGINS?)$/.test(name)) return [];
  const addresses = name.endsWith('_ORIGINS') ? value.split(',') : [value];
  return addresses
    .map((address) => address.trim().replace(/\/+$/, ''))
    .flatMap((address) => findFault(name, address) ?? [])
    .map((fault) => `${name}=${value}: ${fault}`);
}

function findFault(name: string, address: string): string | undefined {
  const isOnThisHost = address === '' || (address.startsWith('/') && name.endsWith('_URL'));
  if (isOnThisHost) return undefined;
  if (!/^https?:\/\//.test(address) || !URL.canParse(address)) return 'нужен полный адрес: https://…';
  const { href, origin } = new URL(address);
  return HOSTS.has(name) && href !== `${origin}/` ? `нужен адрес без пути: ${origin}` : undefined;
}
