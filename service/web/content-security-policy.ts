import { createHash } from 'node:crypto';

type Settings = Record<string, string | undefined>;

/**
 * What the page may load: own scripts, the inline ones by their hash, and media and calls of the hosts that the client
 * was built for. The maps are the only outside host whose scripts run.
 */
export function contentSecurityPolicy(html: string, settings: Settings = process.env): string {
  const inline = [...html.matchAll(/<script(?![^>]*\bsrc=)[^>]*>([\s\S]*?)<\/script>/g)].map(
    ([, text = '']) => `'sha256-${createHash('sha256').update(text).digest('base64')}'`,
  );
  const hosts = originsIn(Object.entries(settings).map(([name, value]) => (name.startsWith('VITE_') ? value : '')));
  const maps = originsIn([settings.VITE_MAP_ORIGIN]);
  return [
    ["default-src 'self'"],
    ["script-src 'self' 'wasm-unsafe-eval'", ...inline, ...maps],
    ["style-src 'self' 'unsafe-inline'"],
    ["img-src 'self' data: blob:", ...hosts],
    ["media-src 'self' data: blob:", ...hosts],
    ["connect-src 'self' data: blob: ws: wss:", ...hosts],
    ["frame-src 'self'", ...maps],
    ["worker-src 'self' blob:"],
    ["object-src 'none'"],
    ["base-uri 'none'"],
    ["form-action 'self'"],
    ["frame-ancestors 'none'"],
  ]
    .map((sources) => sources.join(' '))
    .join('; ');
}

function originsIn(addresses: (string | undefined)[]): string[] {
  const origins = addresses.flatMap((address = '') => (/^https?:\/\//.test(address) ? [new URL(address).origin] : []));
  return [...new Set(origins)];
}
