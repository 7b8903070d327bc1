/** `npm start` serves the client and its local service on one address. */

import { buildClientWhenChanged } from './lib/client-build.ts';

await buildClientWhenChanged();
try {
  await import('../service/main.ts');
} catch (error) {
  const { code, port } = error as NodeJS.ErrnoException & { port?: number };
  if (code !== 'EADDRINUSE') throw error;
  const setting = port === Number(process.env.STORAGE_PORT) ? 'STORAGE_PORT' : 'PORT';
  console.error(`Порт ${port} занят. Любой свободный: ${setting}=0 npm start`);
  process.exit(1);
}
