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
    generateBundle: {
      order: 'post',
      handler(_options, bundle) {
        const page = bundle['index.html'];
        if (page?.type !== 'asset') return;
        const source = contentSecurityPolicy(String(page.source), config.env);
        this.emitFile({ type: 'asset', fileName: POLICY_FILE, source });
      },
    },
  };
}
