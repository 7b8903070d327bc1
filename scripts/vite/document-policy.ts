import type { Plugin, ResolvedConfig } from 'vite';
import { mediaPolicy } from '../../service/web/content-security-policy.ts';

/** Writes into the page document which hosts may provide its pictures and media. */
export function documentPolicy(): Plugin {
  let config: ResolvedConfig;
  return {
    name: 'document-policy',
    configResolved: (resolved) => void (config = resolved),
    transformIndexHtml: () => [
      {
        tag: 'meta',
        attrs: { 'http-equiv': 'Content-Security-Policy', content: mediaPolicy(config.env) },
        injectTo: 'head',
      },
    ],
  };
}
