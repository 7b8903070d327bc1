/** `npm run dev` starts the client with hot reload, and the local service, which restarts after changes. */

import { spawn } from 'node:child_process';
import { createServer } from 'vite';

const port = Number(process.env.PORT ?? 3000);
const servicePort = port + 1;

const client = await createServer({
  server: { port, strictPort: true, proxy: proxyTo(`http://127.0.0.1:${servicePort}`) },
});
await client.listen();

const service = spawn('node', ['node_modules/tsx/dist/cli.mjs', 'watch', '--clear-screen=false', 'service/main.ts'], {
  stdio: 'inherit',
  env: { ...process.env, PORT: String(servicePort), DIST_DIR: 'none', PAGE_URL: `http://localhost:${port}` },
});
service.once('exit', (code) => void client.close().then(() => process.exit(code ?? 0)));
for (const signal of ['SIGINT', 'SIGTERM'] as const) process.once(signal, () => service.kill(signal));

/** All paths that are no pages or files of the client go to the service. */
function proxyTo(target: string) {
  const paths = [
    '/api/',
    '/v2/',
    '/identity/',
    '/documents/',
    '/health',
    '/assets/json/',
    '/assets/apk/',
    '/assets/images/stickers/',
    '/images/icons/',
    '/maps/',
    '/map-widget/',
  ];
  return Object.fromEntries(paths.map((path) => [path, { target, ws: true }]));
}
