/**
 * Part of `npm run lint`: every file and name in docs/map.md exists. A name must stand in one of the files of its line.
 * In a line without files, it may stand anywhere in src/.
 */

import { readdirSync, readFileSync } from 'node:fs';

const MAP = 'docs/map.md';
const FOLDERS = ['src', 'service', 'scripts', 'tests'];
const CODE = /\.(?:tsx?|css)$/;

/** A file or a folder, in src/ or from the root. File names alone, such as `register.ts`, stand for many files. */
const PATH = /^[\w-]+\/[\w./-]*$/;
/** Events have hyphens in their names, and members have dots before them. */
const NAME = /^[\w-]+(?:\.[\w-]+)*$/;

const texts = new Map(
  FOLDERS.flatMap((folder) =>
    readdirSync(folder, { recursive: true, encoding: 'utf8' }).map((path) => `${folder}/${path.replaceAll('\\', '/')}`),
  )
    .filter((path) => CODE.test(path))
    .map((path) => [path, readFileSync(path, 'utf8')]),
);

const wrong = readFileSync(MAP, 'utf8')
  .split('\n')
  .flatMap((line, index) => findLost(line).map((term) => `${MAP}:${index + 1} names ${term}, which is not there`));

if (wrong.length > 0) {
  console.error(wrong.join('\n'));
  process.exitCode = 1;
}

function findLost(line: string): string[] {
  const terms = [...line.matchAll(/`([^`]+)`/g)].map(([, term = '']) => term);
  const paths = terms.filter((term) => PATH.test(term));
  const names = terms.filter((term) => NAME.test(term) && !CODE.test(term));
  const files = (paths.length > 0 ? paths : ['src/']).flatMap(filesAt);
  return [
    ...paths.filter((path) => filesAt(path).length === 0),
    ...names.filter((name) => !name.split('.').every((word) => files.some((file) => holdsWord(file, word)))),
  ];
}

function filesAt(path: string): string[] {
  const isThere = (file: string) => file === path || (path.endsWith('/') && file.startsWith(path));
  return [...texts.keys()].filter((file) => isThere(file) || isThere(file.replace(/^src\//, '')));
}

function holdsWord(file: string, word: string): boolean {
  return new RegExp(`(?<![\\w-])${word}(?![\\w-])`).test(texts.get(file) ?? '');
}
