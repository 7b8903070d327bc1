import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Plugin, ResolvedConfig } from 'vite';
import { contentSecurityPolicy, mediaPolicy } from '../../service/web/content-security-policy.ts';

export const POLICY_FILE = 'content-security-policy.txt';

/**
 * Writes into the page document which hosts may provide its pictures and media. The header for web hosts is a file of
 * the build, because only the build knows all its settings.
 */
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
    // The last file of a build: without it, the build was interrupted.
    writeBundle({ dir = 'dist' }, bundle) {
      const page = bundle['index.html'];
      if (page?.type !== 'asset') return;
      writeFileSync(join(dir, POLICY_FILE), contentSecurityPolicy(String(page.source), config.env));
    },
  };
}
