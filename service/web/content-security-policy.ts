import { createHash } from 'node:crypto';
import { configuredOrigins } from '../../src/hosts.ts';

type Settings = Readonly<Record<string, string | undefined>>;

/**
 * The sources that the page may load: its own scripts, inline scripts by their hash, and media and calls of the hosts
 * in the settings. The maps are the only other host whose scripts may run.
 */
export function contentSecurityPolicy(html: string, settings: Settings): string {
  const inline = [...html.matchAll(/<script(?![^>]*\bsrc=)[^>]*>([\s\S]*?)<\/script>/g)].map(
    ([, text = '']) => `'sha256-${createHash('sha256').update(text).digest('base64')}'`,
  );
  const { VITE_MAP_ORIGIN, VITE_MAP_SCRIPT_ORIGIN, VITE_MAP_PART_ORIGINS } = settings;
  return join([
    ["default-src 'self'"],
    [
      "script-src 'self' 'wasm-unsafe-eval'",
      ...inline,
      ...configuredOrigins({ VITE_MAP_SCRIPT_ORIGIN, VITE_MAP_PART_ORIGINS }),
    ],
    // Only the map's script adds style sheets of its own.
    ["style-src 'self'", ...(VITE_MAP_SCRIPT_ORIGIN ? ["'unsafe-inline'"] : [])],
    // Notes read the formats of a pasted text from its styles.
    ["style-src-attr 'unsafe-inline'"],
    ...mediaSources(settings),
    ["connect-src 'self' data: blob:", ...hostsOf(settings), ...socketsOf(settings), ...pushHostsOf(settings)],
    ["frame-src 'self'", ...configuredOrigins({ VITE_MAP_ORIGIN })],
    ["worker-src 'self' blob:"],
    ["object-src 'none'"],
    ["base-uri 'none'"],
    ["form-action 'self'"],
    ["frame-ancestors 'none'"],
  ]);
}

/** The part of the policy that is in the document itself, because the phone shell sends no headers. */
export const mediaPolicy = (settings: Settings): string => join(mediaSources(settings));

const mediaSources = (settings: Settings): string[][] =>
  ['img-src', 'media-src'].map((directive) => [directive, "'self' data: blob:", ...hostsOf(settings)]);

/** Each bucket of the storage has its own subdomain. */
function hostsOf(settings: Settings): string[] {
  const storage = configuredOrigins({ VITE_STORAGE_ORIGIN: settings.VITE_STORAGE_ORIGIN });
  return [...configuredOrigins(settings), ...storage.map((origin) => origin.replace('://', '://*.'))];
}

/** The page's own host is always allowed. */
const socketsOf = ({ VITE_API_ORIGIN }: Settings): string[] =>
  configuredOrigins({ VITE_API_ORIGIN }).map((origin) => origin.replace(/^http/, 'ws'));

/** The hosts where the push vendor's client gets its token. */
const pushHostsOf = ({ VITE_PUSH_API_KEY }: Settings): string[] =>
  VITE_PUSH_API_KEY ? ['https://firebaseinstallations.googleapis.com', 'https://fcmregistrations.googleapis.com'] : [];

const join = (directives: string[][]) => directives.map((sources) => sources.join(' ')).join('; ');
