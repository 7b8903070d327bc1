import { mkdtempSync, readdirSync, rmSync, symlinkSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join, resolve } from 'node:path';
import { type BrowserContext, chromium, type Page } from '@playwright/test';
import { resolveConfig } from 'vite';
import { type LargeSize, seedLarge } from '../../service/demo/seed-large.ts';
import { startService } from '../../service/server.ts';
import { ServiceControl } from '../../tests/browser/support/service-control.ts';
import { DIST_DIR } from '../lib/client-build.ts';
import { findBrowser } from '../lib/find-browser.ts';
import { bundleScript } from '../vite/bundle-script.ts';

/** A service with many chats, and the browser of their owner. */
export interface Scene {
  /** The folder from which the service sends pages. */
  siteDir: string;
  service: ServiceControl;
  login: string;
  context: BrowserContext;
  page: Page;
  /** From top to bottom. Contains only the rendered rows. */
  chatNames: string[];
  /** The first chat, with the requested number of messages. */
  longChat: { id: number; name: string; peerLogin: string };
  close: () => Promise<void>;
}

/** Frames do not wait for the screen, so that the times show only the work. */
const UNLIMITED_FRAMES = ['--disable-frame-rate-limit', '--disable-gpu-vsync'];

/** Prepares a repeated visit: the chat list is already in the caches. */
export async function openScene(size: LargeSize): Promise<Scene> {
  const siteDir = mkdtempSync(join(tmpdir(), 'tavo-bench-'));
  const profileDir = mkdtempSync(join(tmpdir(), 'tavo-bench-'));
  for (const name of readdirSync(DIST_DIR)) symlinkSync(resolve(DIST_DIR, name), join(siteDir, name));
  const running = await startService({ port: 0, dataDir: null, distDir: siteDir, control: true, demo: false });
  const { user, longChatId } = seedLarge(running.service, size);
  const peer = running.service.chats.membersOf(longChatId).find(({ userId }) => userId !== user.id);
  const peerLogin = running.service.users.get(peer?.userId ?? 0)?.login ?? '';

  // The profile must be on the disk. Only then does the browser keep the compiled scripts of a site.
  const context = await chromium.launchPersistentContext(profileDir, {
    executablePath: findBrowser(),
    args: UNLIMITED_FRAMES,
    baseURL: running.url,
    viewport: { width: 1280, height: 800 },
  });
  // The tool that runs this script wraps named functions in a call of `__name`, which pages do not have.
  await context.addInitScript('globalThis.__name = (value) => value;');
  await context.addInitScript(await bundlePageScript('probe'));
  await context.request.post('/__control/sign-in', { data: { login: user.login } });

  const page = await context.newPage();
  await page.goto('/m');
  await page.evaluate(() => window.probe.result());
  await page.waitForFunction(async (count) => (await window.probe.cachedChats()) === count, size.chats);
  const chatNames = await page
    .locator('.list-pane [role="group"]')
    .evaluateAll((rows) => rows.map((row) => row.ariaLabel ?? ''));

  return {
    siteDir,
    service: new ServiceControl(running.url, running.storageUrl),
    login: user.login,
    context,
    page,
    chatNames,
    longChat: { id: longChatId, name: chatNames[0] ?? '', peerLogin },
    close: async () => {
      await context.close();
      await running.close();
      for (const dir of [siteDir, profileDir]) rmSync(dir, { recursive: true, force: true });
    },
  };
}

/** Bundles a script of `page/` as text, so that it can run in any page. */
export const bundlePageScript = async (name: string): Promise<string> =>
  bundleScript(`import './scripts/bench/page/${name}.ts';`, await resolveConfig({}, 'build'));
