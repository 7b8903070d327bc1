import { readFileSync } from 'node:fs';
import { createRequire } from 'node:module';
import type { Page } from '@playwright/test';
import type { AxeResults } from 'axe-core';

const AXE = readFileSync(createRequire(import.meta.url).resolve('axe-core/axe.min.js'), 'utf8');

/** The accessibility problems of the page in its present state, one line for each place. */
export async function findAxeFaults(page: Page): Promise<string[]> {
  await page.evaluate(`window.axe || (() => { ${AXE} })()`);
  // These grounds are gradients of one colour, on which axe judges no contrast.
  await page.evaluate(() => {
    for (const [ground, color] of [
      ['--cover', '--color-bg-canvas'],
      ['--cover-surface', '--color-bg-surface'],
    ] as const)
      document.documentElement.style.setProperty(ground, `var(${color})`);
  });
  // The page prevents zooming on purpose, so this rule is off.
  const run = `axe.run({ rules: { 'meta-viewport': { enabled: false } } })`;
  const { violations } = (await page.evaluate(run)) as AxeResults;
  return violations.flatMap(({ id, nodes }) => nodes.map((node) => `${id}: ${node.html}`));
}
