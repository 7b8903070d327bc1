/**
 * The base of all browser tests:
 *
 *   test('a message reaches the other side', async ({ openAs }) => {
 *     const anna = await openAs('anna');
 *     const igor = await openAs('igor', { phone: true });
 *
 * Every test has its own service with the demo data, so no test sees the changes of another one. A test fails when a
 * page has an uncaught error or sends a request to a foreign host.
 */

import { expect, test as base, type Page } from '@playwright/test';
import { DIST_DIR } from '../../../scripts/lib/client-build.ts';
import { startService } from '../../../service/server.ts';
import { simulateShell, type SimulatedShell } from '../../../src/platform/testing/simulated-shell.ts';
import { ServiceControl } from './service-control.ts';
import { type Look, Visits } from './visits.ts';

export { expect };

interface Fixtures {
  service: ServiceControl;
  /** Errors that the test provokes on purpose: `test.use({ expectedFault: /offline/ })`. */
  expectedFault: RegExp | undefined;
  visits: Visits;
  /** The main page of a person who is signed in, in a browser of their own. */
  openAs: (login: string, look?: Look & { path?: string }) => Promise<Page>;
  /** The same inside the phone shell. */
  openShellAs: (login: string, options?: ShellLook) => Promise<{ page: Page; shell: SimulatedShell }>;
}

interface ShellLook extends Look {
  path?: string;
  platform?: 'android' | 'ios';
  /** Changes the phone before the app opens. */
  prepare?: (shell: SimulatedShell) => void;
}

export const test = base.extend<Fixtures>({
  service: async ({}, provide) => {
    const running = await startService({ port: 0, dataDir: null, distDir: DIST_DIR, control: true });
    const control = new ServiceControl(running.url, running.storageUrl);
    const { log } = console;
    console.log = (...parts: unknown[]) => {
      const [, code] = /: код (\d+) для /.exec(String(parts[0])) ?? [];
      if (code) control.codes.push(code);
      else log(...parts);
    };
    await provide(control);
    console.log = log;
    await running.close();
  },

  expectedFault: [undefined, { option: true }],

  visits: async ({ browser, service, expectedFault }, provide) => {
    const visits = new Visits(browser, service.url, service.storageUrl);
    await provide(visits);
    await visits.end();
    expect(visits.faults.filter((fault) => !expectedFault?.test(fault))).toEqual([]);
  },

  openAs: async ({ visits }, provide) => {
    await provide(async (login, { path = '/m', ...look } = {}) => {
      const context = await visits.begin(look);
      await context.request.post('/__control/sign-in', { data: { login } });
      const page = await context.newPage();
      await page.goto(path);
      return page;
    });
  },

  openShellAs: async ({ visits, service }, provide) => {
    await provide(async (login, { path = '/m', platform, prepare, ...look } = {}) => {
      const context = await visits.begin({ phone: true, ...look });
      const shell = await simulateShell(context, { platform });
      prepare?.(shell);
      shell.phone.secureStore.set('chat-auth-token', await service.signIn(login));
      const page = await context.newPage();
      await page.goto(path);
      return { page, shell };
    });
  },
});
