/**
 * Runs a command of this folder, for example `node scripts/run.mjs start`, and first installs the packages that it
 * needs. Without a command, it only installs. This is plain JavaScript, because a new machine cannot run TypeScript yet.
 * It has no top-level `await` and no `?.`, because an old Node must be able to read it and say so.
 */

import { execSync } from 'node:child_process';
import { existsSync, readFileSync } from 'node:fs';
import { fileURLToPath } from 'node:url';

// Some packages load ES modules with `require`, which older versions cannot.
if (!process.features.require_module) {
  console.error(`Нужен Node 20.19, 22.12 или новее, а установлен ${process.version}`);
  process.exit(1);
}

process.chdir(fileURLToPath(new URL('..', import.meta.url)));
if (existsSync('.env')) process.loadEnvFile('.env');

if (!isInstalled()) {
  console.error('Устанавливаем зависимости…');
  const command = existsSync('node_modules') ? 'install' : 'ci';
  execSync(`npm ${command} --include=dev --no-audit --no-fund --loglevel=error`, {
    stdio: ['inherit', process.stderr, 'inherit'],
  });
}

if (process.argv[2]) {
  void import('tsx/esm/api').then(({ register }) => {
    register();
    return import(`./${process.argv[2]}.ts`);
  });
}

/** Whether every package is installed in the version of the lock file. */
function isInstalled() {
  const installed = '.package-lock.json';
  if (!existsSync(`node_modules/${installed}`)) return false;
  const there = readPackages(`node_modules/${installed}`);
  return Object.entries(readPackages('package-lock.json')).every(
    ([path, { version, optional }]) => path === '' || optional || (path in there && there[path].version === version),
  );
}

function readPackages(path) {
  return JSON.parse(readFileSync(path, 'utf8')).packages;
}
