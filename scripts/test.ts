/** `npm test` runs all checks that a change must pass. */

import { spawn } from 'node:child_process';
import { readFileSync, rmSync } from 'node:fs';
import { installBrowser } from './lib/install-browser.ts';

interface Tally {
  passed: number;
  failed: number;
}

interface Part {
  title: string;
  command: string;
  /** Counts the tests of this part. */
  count?: () => Tally;
}

const UNIT_REPORT = 'test-results/unit.json';
const BROWSER_REPORT = 'test-results/browser.json';
/** As many lines of a failed part stand at the end once more. */
const SHOWN_AGAIN = 40;

/** These parts run at the same time. */
const QUICK_PARTS: Part[] = [
  { title: 'Типы', command: 'npm run -s typecheck' },
  { title: 'Правила кода', command: 'npm run -s lint' },
  { title: 'Сборка', command: 'npm run -s build -- --logLevel warn' },
  {
    title: 'Модули',
    command: `npx vitest run --reporter=default --reporter=json --outputFile=${UNIT_REPORT}`,
    count: () => {
      const { numPassedTests, numFailedTests } = readReport(UNIT_REPORT);
      return { passed: numPassedTests, failed: numFailedTests };
    },
  },
];

/** Starts after the other parts, because it needs the build and most of the machine. */
const BROWSER_PART: Part = {
  title: 'Браузер',
  // A machine that is busy with something else may fail a test once.
  command: 'npx playwright test --retries=1',
  count: () => {
    const { expected, flaky, unexpected } = readReport(BROWSER_REPORT).stats;
    return { passed: expected + flaky, failed: unexpected };
  },
};

rmSync('test-results', { recursive: true, force: true });
const hasBrowser = installBrowser();

const tallies: Tally[] = [];
const failures: string[] = [];
for (const finished of QUICK_PARTS.map((part) => run(part))) {
  const { tally, output } = await finished;
  process.stdout.write(output);
  tallies.push(tally);
  if (tally.failed > 0) failures.push(output.split('\n').slice(-SHOWN_AGAIN).join('\n'));
}
tallies.push(hasBrowser ? (await run(BROWSER_PART, 'live')).tally : { passed: 0, failed: 1 });
// The browser's tests print hundreds of lines, and whoever reads a long log begins at its end.
for (const failure of failures) process.stdout.write(`\n${failure}`);
nameBrowserTests('Прошли только со второго раза', 'flaky');
nameBrowserTests('Не прошли', 'unexpected');

const passed = tallies.reduce((sum, tally) => sum + tally.passed, 0);
const failed = tallies.reduce((sum, tally) => sum + tally.failed, 0);
console.log(`\n${passed} passed, ${failed} failed`);
process.exitCode = failed > 0 ? 1 : 0;

/**
 * Runs one part. If the part fails without a failing test, this counts as one failure. Parts that run at the same time
 * return their output, because it would get mixed otherwise.
 */
async function run({ title, command, count }: Part, show?: 'live'): Promise<{ tally: Tally; output: string }> {
  const heading = `\n── ${title}\n`;
  if (show) process.stdout.write(heading);
  const startedAt = Date.now();
  const child = spawn(command, { shell: true, stdio: show ? 'inherit' : ['ignore', 'pipe', 'pipe'] });
  const chunks: Buffer[] = [];
  for (const stream of [child.stdout, child.stderr]) stream?.on('data', (chunk: Buffer) => chunks.push(chunk));
  const status = await new Promise((resolve) => child.once('close', resolve));
  const ending = `${title}: ${Math.round((Date.now() - startedAt) / 1000)} с\n`;
  if (show) process.stdout.write(ending);
  const tally = count?.() ?? { passed: 0, failed: 0 };
  return {
    tally: status === 0 ? tally : { ...tally, failed: Math.max(tally.failed, 1) },
    output: `${heading}${Buffer.concat(chunks).toString()}${ending}`,
  };
}

/** Reads the report of a test run. Empty if the run ended before writing it. */
function readReport(path: string) {
  try {
    return JSON.parse(readFileSync(path, 'utf8'));
  } catch {
    return { numPassedTests: 0, numFailedTests: 0, suites: [], stats: { expected: 0, flaky: 0, unexpected: 0 } };
  }
}

/** A file of browser tests, or a group of them inside it. */
interface Suite {
  specs: { file: string; line: number; title: string; tests: { status: string }[] }[];
  suites?: Suite[];
}

function nameBrowserTests(heading: string, outcome: string): void {
  const list = ({ specs, suites = [] }: Suite): string[] => [
    ...specs
      .filter(({ tests }) => tests.some(({ status }) => status === outcome))
      .map(({ file, line, title }) => `tests/browser/${file}:${line} ${title}`),
    ...suites.flatMap(list),
  ];
  const names = readReport(BROWSER_REPORT).suites.flatMap(list);
  if (names.length > 0) console.log(`\n${heading}:\n${names.join('\n')}`);
}
