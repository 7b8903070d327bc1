/** `npm run policy` prints the Content-Security-Policy header for the current build. */

import { readFileSync } from 'node:fs';
import { buildClientWhenChanged, DIST_DIR } from './lib/client-build.ts';
import { POLICY_FILE } from './vite/document-policy.ts';

await buildClientWhenChanged();
console.log(readFileSync(`${DIST_DIR}/${POLICY_FILE}`, 'utf8'));
