/**
 * Runs a command of this folder, for example `node scripts/run.mjs start`, and first installs the packages that it
 * needs. Without a command, it only installs. This is plain JavaScript, because a new machine cannot run TypeScript yet.
 * It has no top-level `await` and no `?.`, because an old Node must be able to read it and say so.
 */

import { spawnSync } from 'node:child_process';
import { existsSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { fileURLToPath } from 'node:url';

/** npm writes this list when everything is installed. */
const INSTALLED = 'node_modules/.package-lock.json';

// Some packages load ES modules with `require`, which older versions cannot.
if (!process.features.require_module) {
  console.error(`Нужен Node 20.19, 22.12 или новее, а установлен ${process.version}`);
  process.exit(1);
}

process.chdir(fileURLToPath(new URL('..', import.meta.url)));
if (existsSync('.env')) process.loadEnvFile('.env');

if (!isInstalled()) install();

if (process.argv[2]) {
  void import('tsx/esm/api').then(({ register }) => {
    register();
    return import(`./${process.argv[2]}.ts`);
  });
}

function install() {
  console.error('Устанавливаем зависимости…');
  // An interrupted installation leaves packages without all their files. Only `npm ci` begins anew.
  const list = readInstalled() && readFileSync(INSTALLED);
  const command = list ? 'install' : 'ci';
  rmSync(INSTALLED, { force: true });
  // After Ctrl+C, npm still removes files for a while. It must not do so during the next start.
  const wait = () => {};
  process.on('SIGINT', wait);
  const { status } = spawnSync(`npm ${command} --include=dev --no-audit --no-fund --loglevel=error`, {
    shell: true,
    stdio: ['inherit', process.stderr, 'inherit'],
  });
  process.off('SIGINT', wait);
  if (status === 0) return;
  // When npm itself gives up, for example without a network, it puts everything back.
  if (list && status > 0 && status < 128) writeFileSync(INSTALLED, list);
  process.exit(1);
}

/** Whether every package is installed in the version of the lock file. */
function isInstalled() {
  const there = readInstalled();
  if (!there) return false;
  return Object.entries(readPackages('package-lock.json')).every(
    ([path, { version, optional }]) => path === '' || optional || (path in there && there[path].version === version),
  );
}

/** The packages of npm's list, or null if some are missing: two installations at once remove each other's packages. */
function readInstalled() {
  try {
    const there = readPackages(INSTALLED);
    // Some versions of npm also list optional packages for other systems.
    const isThere = ([path, { optional }]) => optional || existsSync(`${path}/package.json`);
    return Object.entries(there).every(isThere) ? there : null;
  } catch {
    return null; // npm has not written the list, or not to its end.
  }
}

function readPackages(path) {
  return JSON.parse(readFileSync(path, 'utf8')).packages;
}
