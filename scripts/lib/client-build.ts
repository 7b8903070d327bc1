import { readdirSync, statSync } from 'node:fs';
import { join } from 'node:path';
import { build } from 'vite';
import { POLICY_FILE } from '../vite/document-policy.ts';

/** The folder of the built client. */
export const DIST_DIR = process.env.DIST_DIR ?? 'dist';

const POLICY = 'service/web/content-security-policy.ts';
const SOURCES = ['src', 'public', 'index.html', 'vite.config.ts', 'scripts/vite', POLICY, 'package-lock.json', '.env'];

/** Builds the client if a source has changed since the last build. */
export async function buildClientWhenChanged(): Promise<void> {
  if (lastChange(join(DIST_DIR, POLICY_FILE)) > Math.max(...SOURCES.map(lastChange))) return;
  console.error('Собираем клиент…'); // The output belongs to the command that needs the build.
  await build({ logLevel: 'warn', build: { outDir: DIST_DIR, emptyOutDir: true } });
}

/** A folder changes when files are added or removed, so removed files count too. */
function lastChange(path: string): number {
  const stats = statSync(path, { throwIfNoEntry: false });
  if (!stats) return 0;
  const names = stats.isDirectory() ? readdirSync(path) : [];
  return Math.max(stats.mtimeMs, ...names.map((name) => lastChange(join(path, name))));
}
