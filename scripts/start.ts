/** `npm start`: the client and its local service on one address. */

import { buildClientWhenChanged } from './lib/client-build.ts';

await buildClientWhenChanged();
await import('../service/main.ts');
