/** `npm run policy` prints the Content-Security-Policy header for the current build. */

import { readFileSync } from 'node:fs';
import { contentSecurityPolicy } from '../service/web/content-security-policy.ts';
import { buildClientWhenChanged, DIST_DIR } from './lib/client-build.ts';

await buildClientWhenChanged();
console.log(contentSecurityPolicy(readFileSync(`${DIST_DIR}/index.html`, 'utf8')));
