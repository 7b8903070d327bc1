import { existsSync } from 'node:fs';
import { join } from 'node:path';
import type { Plugin, ResolvedConfig } from 'vite';
import { bundleScript } from './bundle-script.ts';

const FILE = 'push-worker.js';
const ENTRY = '/src/service-worker/push-worker.ts';

/** Builds the service worker as one file at the root of the site, so that it controls every page. */
export function pushWorker(): Plugin {
  let config: ResolvedConfig;
  const bundle = () => bundleScript(`import '${ENTRY}';`, config);
  return {
    name: 'push-worker',
    configResolved: (resolved) => void (config = resolved),
    configureServer(server) {
      server.middlewares.use(`/${FILE}`, (_request, response, next) => {
        bundle().then((code) => response.setHeader('Content-Type', 'text/javascript').end(code), next);
      });
    },
    async generateBundle() {
      if (!existsSync(join(config.root, ENTRY))) return;
      this.emitFile({ type: 'asset', fileName: FILE, source: await bundle() });
    },
  };
}
