import type { Plugin, ResolvedConfig } from 'vite';
import { bundleScript } from './bundle-script.ts';

/**
 * Writes scripts into the page document that must run before the app's own files load, or even if these fail. `<script
 * id="…" data-inline="/src/….ts"></script>` runs the default export of that module.
 */
export function pageScripts(): Plugin {
  let config: ResolvedConfig;
  return {
    name: 'page-scripts',
    configResolved: (resolved) => void (config = resolved),
    transformIndexHtml: {
      order: 'post',
      async handler(html) {
        const parts = html.split(/ data-inline="(.+?)">/);
        for (let index = 1; index < parts.length; index += 2) {
          parts[index] = `>${await bundleScript(`import run from '${parts[index]}'; run();`, config)}`;
        }
        return parts.join('');
      },
    },
  };
}
