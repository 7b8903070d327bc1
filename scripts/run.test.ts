/*
 * Runs the real `run.mjs` inside a temporary project and judges it by two traces: what it asked
 * npm for, and whether npm's list of installed packages is still there. `start` lays out the
 * project, puts a fake `npm` beside it and returns what the script printed. Each case is rebuilt
 * from nothing, because the folder is removed after every test.
 */
import { spawnSync } from 'node:child_process';
import { cpSync, existsSync, mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { delimiter, join } from 'node:path';
import { afterEach, expect, test } from 'vitest';

const project = mkdtempSync(join(tmpdir(), 'tavo-run-'));
const at = (path: string) => join(project, path);
const list = at('node_modules/.package-lock.json');

afterEach(() => rmSync(project, { recursive: true }));

/** Starts a project that needs two packages. Its npm only says what it was asked for, and fails. */
function start(listed: string | null, isThere: boolean): string {
  // The optional package never gets a folder, so the last case also shows that its absence starts
  // no installation.
  const packages = (version: string) => ({
    'node_modules/needed': { version },
    'node_modules/for-other-systems': { version, optional: true },
  });
  const write = (path: string, version: string) => writeFileSync(path, JSON.stringify({ packages: packages(version) }));
  mkdirSync(at('node_modules/needed'), { recursive: true });
  if (isThere) writeFileSync(at('node_modules/needed/package.json'), '{}');
  if (listed) write(list, listed);
  write(at('package-lock.json'), '2.0.0');
  // The script changes to the folder above its own, so it must be a copy in here to work on this
  // project.
  cpSync(join(import.meta.dirname, 'run.mjs'), at('scripts/run.mjs'));
  // Status 1 means that npm itself gave up, so `run.mjs` writes back a list that it could read
  // before.
  writeFileSync(at('npm'), '#!/bin/sh\necho "npm $1"\nexit 1\n', { mode: 0o755 });
  // The project stands first in the path, so that the shell finds this npm before the real one.
  const env = { ...process.env, PATH: project + delimiter + process.env.PATH };
  return spawnSync(process.execPath, [at('scripts/run.mjs')], { env, encoding: 'utf8' }).stderr;
}

// On Windows, npm is no shell script.
test.skipIf(process.platform === 'win32').each([
  ['nothing is installed', null, false, 'npm ci', false],
  ['an installation was interrupted', null, true, 'npm ci', false],
  ['two installations have removed packages of each other', '2.0.0', false, 'npm ci', false],
  ['a package has a new version', '1.0.0', true, 'npm install', true],
  ['all is there', '2.0.0', true, '', true],
])('a start installs what is missing when %s', (_case, listed, isThere, asked, keepsList) => {
  const said = start(listed, isThere);
  expect(/npm \w+/.exec(said)?.[0] ?? '').toBe(asked);
  expect(existsSync(list)).toBe(keepsList);
});
