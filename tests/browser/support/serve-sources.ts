/** Serves the source files to the pages of all tests, as `npm run dev` does. `prepare.ts` starts it. */

import { createServer } from 'vite';

const client = await createServer({
  logLevel: 'error',
  cacheDir: 'node_modules/.vite/tests',
  // Names all packages at once: when Vite finds another one later, it reloads the open pages.
  optimizeDeps: { entries: ['index.html', 'src/core/**/!(*.test).ts', 'tests/browser/*/*.tsx'] },
  server: { host: '127.0.0.1', port: 0, hmr: false, watch: null },
});
await client.listen();
const { origin } = new URL(client.resolvedUrls?.local[0] ?? '');
// Pages of the service import styles too. Their pictures and fonts need the full address.
client.config.server.origin = origin;

process.once('disconnect', () => process.exit());
process.send?.(origin);
