/**
 * Runs a command of this folder, for example `node scripts/run.mjs start`, and first installs the packages that it
 * needs. This is plain JavaScript, because a new machine cannot run TypeScript yet.
 */

import { execSync } from 'node:child_process';
import { existsSync, readFileSync } from 'node:fs';
import { fileURLToPath } from 'node:url';

process.chdir(fileURLToPath(new URL('..', import.meta.url)));
if (existsSync('.env')) process.loadEnvFile('.env');

if (!isInstalled()) {
  console.log('Устанавливаем зависимости…');
  const command = existsSync('node_modules') ? 'install' : 'ci';
  execSync(`npm ${command} --include=dev --no-audit --no-fund --loglevel=error`, { stdio: 'inherit' });
}

const { register } = await import('tsx/esm/api');
register();
await import(`./${process.argv[2]}.ts`);

/** Whether every package is installed in the version of the lock file. */
function isInstalled() {
  const installed = '.package-lock.json';
  if (!existsSync(`node_modules/${installed}`)) return false;
  const there = readPackages(`node_modules/${installed}`);
  return Object.entries(readPackages('package-lock.json')).every(
    ([path, { version, optional }]) => path === '' || optional || there[path]?.version === version,
  );
}

function readPackages(path) {
  return JSON.parse(readFileSync(path, 'utf8')).packages;
}
