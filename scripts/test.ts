/** `npm test` runs all checks that a change must pass. */

import { spawnSync } from 'node:child_process';
import { readFileSync, rmSync } from 'node:fs';
import { installBrowser } from './lib/install-browser.ts';

interface Tally {
  passed: number;
  failed: number;
}

const UNIT_REPORT = 'test-results/unit.json';
const BROWSER_REPORT = 'test-results/browser.json';

rmSync('test-results', { recursive: true, force: true });
const hasBrowser = installBrowser();

const tallies = [
  run('Типы', 'npm run -s typecheck'),
  run('Правила кода', 'npm run -s lint'),
  run('Модули', `npx vitest run --reporter=default --reporter=json --outputFile=${UNIT_REPORT}`, () => {
    const { numPassedTests, numFailedTests } = readReport(UNIT_REPORT);
    return { passed: numPassedTests, failed: numFailedTests };
  }),
  run('Сборка', 'npm run -s build'),
  hasBrowser
    ? run('Браузер', 'npx playwright test', () => {
        const { expected, flaky, unexpected } = readReport(BROWSER_REPORT).stats;
        return { passed: expected + flaky, failed: unexpected };
      })
    : { passed: 0, failed: 1 },
];

const passed = tallies.reduce((sum, tally) => sum + tally.passed, 0);
const failed = tallies.reduce((sum, tally) => sum + tally.failed, 0);
console.log(`\n${passed} passed, ${failed} failed`);
process.exitCode = failed > 0 ? 1 : 0;

/** Runs one part. If the part fails without a failing test, this counts as one failure. */
function run(title: string, command: string, count = (): Tally => ({ passed: 0, failed: 0 })): Tally {
  console.log(`\n── ${title}`);
  const startedAt = Date.now();
  const { status } = spawnSync(command, { shell: true, stdio: 'inherit' });
  console.log(`${title}: ${Math.round((Date.now() - startedAt) / 1000)} с`);
  const tally = count();
  return status === 0 ? tally : { ...tally, failed: Math.max(tally.failed, 1) };
}

/** Reads the report of a test run. Empty if the run ended before writing it. */
function readReport(path: string) {
  try {
    return JSON.parse(readFileSync(path, 'utf8'));
  } catch {
    return { numPassedTests: 0, numFailedTests: 0, stats: { expected: 0, flaky: 0, unexpected: 0 } };
  }
}
