/** Runs once before all browser tests: builds the client and starts the server for its source files. */

import { fork } from 'node:child_process';
import { once } from 'node:events';
import { buildClientWhenChanged } from '../../../scripts/lib/client-build.ts';

export default async function prepare(): Promise<() => void> {
  // The server needs a process of its own, because the build sets NODE_ENV to "production" in this one.
  const env = { ...process.env, NODE_ENV: 'development' };
  const server = fork('tests/browser/support/serve-sources.ts', { execArgv: ['--import', 'tsx'], env });
  const isReady = Promise.race([
    once(server, 'message').then(([url]) => void (process.env.SOURCES_URL = String(url))),
    once(server, 'exit').then(([code]) => Promise.reject(new Error(`The server for source files ended with ${code}`))),
  ]);
  await Promise.all([isReady, buildClientWhenChanged()]);
  return () => void server.kill();
}
