/**
 * Part of `npm run lint`: every export must be used by another file. Tests count only if the exporting file uses the
 * name itself too. A name that only tests use is dead code.
 */

import { readdirSync, readFileSync } from 'node:fs';
import { posix } from 'node:path';

const FOLDERS = ['src', 'service', 'scripts', 'tests'];
const TEST = /\.test\.tsx?$|\/testing\/|^tests\//;

const COMMENT = /\/\*[^]*?\*\/|^ *\/\/.*$/gm;
const DECLARED = /^export (?:async )?(?:const|let|function\*?|class|enum|interface|type) (\w+)/gm;
const LISTED = /^export (?:type )?\{([^}]+)\}/gm;
/** Matches imports of every form, and paths that the build, the benchmark or a test passes on. */
const ADDRESS = /'(\.{1,2}\/[^'\n]+|\/(?:src|tests)\/[^'\n]+)'/g;

interface SourceFile {
  path: string;
  words: string[];
  exported: string[];
}

const paths = FOLDERS.flatMap((folder) =>
  readdirSync(folder, { recursive: true, encoding: 'utf8' }).map((path) => `${folder}/${path.replaceAll('\\', '/')}`),
);
/** The files that import a file, by its path without the extension. */
const readers = new Map<string, SourceFile[]>();
const files = ['vite.config.ts', ...paths.filter((path) => /\.tsx?$/.test(path))].map(readSource);

const unused = files.flatMap((file) =>
  file.exported.filter((name) => !isUsed(name, file)).map((name) => `${file.path} exports ${name} to nobody`),
);

if (unused.length > 0) {
  console.error(unused.join('\n'));
  process.exitCode = 1;
}

function readSource(path: string): SourceFile {
  const code = readFileSync(path, 'utf8').replace(COMMENT, '');
  const declared = [...code.matchAll(DECLARED)].map(([, name = '']) => name);
  const listed = [...code.matchAll(LISTED)].flatMap(([, names = '']) => names.split(','));
  const exported = [...declared, ...listed.flatMap((name) => wordsOf(name).slice(-1))];
  const file = { path, words: wordsOf(code), exported };
  for (const [, address = ''] of code.matchAll(ADDRESS)) {
    const target = address.startsWith('/') ? address.slice(1) : posix.join(posix.dirname(path), address);
    const key = withoutEnding(target);
    readers.set(key, [...(readers.get(key) ?? []), file]);
  }
  return file;
}

function isUsed(name: string, { path, words }: SourceFile): boolean {
  const users = (readers.get(withoutEnding(path)) ?? []).filter((reader) => reader.words.includes(name));
  const isForTests = TEST.test(path) || words.filter((word) => word === name).length > 1;
  return users.some((user) => isForTests || !TEST.test(user.path));
}

function wordsOf(code: string): string[] {
  return code.match(/\w+/g) ?? [];
}

function withoutEnding(path: string): string {
  return path.replace(/\.tsx?$/, '');
}
