/** `npm start` serves the client and its local service on one address. */

import { buildClientWhenChanged } from './lib/client-build.ts';

await buildClientWhenChanged();
try {
  await import('../service/main.ts');
} catch (error) {
  if ((error as NodeJS.ErrnoException).code !== 'EADDRINUSE') throw error;
  console.error('Порт занят. Выберите другой, например: PORT=3100 npm start');
  process.exit(1);
}
