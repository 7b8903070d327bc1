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

/** A service with many chats, and the browser of the person who has them. */
export interface Scene {
  /** The folder that the service serves pages from. */
  siteDir: string;
  service: ServiceControl;
  login: string;
  context: BrowserContext;
  page: Page;
  /** From top to bottom, as far as they are drawn. */
  chatNames: string[];
  /** The chat on top, which is as long as was asked for. */
  longChat: { id: number; name: string; peerLogin: string };
  close: () => Promise<void>;
}

/** Nobody waits for the screen, so that times tell the work and not how it fell between two frames. */
const UNLIMITED_FRAMES = ['--disable-frame-rate-limit', '--disable-gpu-vsync'];

/** The visitor has been there before: the chat list is in the caches. */
export async function openScene(size: LargeSize): Promise<Scene> {
  const siteDir = mkdtempSync(join(tmpdir(), 'tavo-bench-'));
  const profileDir = mkdtempSync(join(tmpdir(), 'tavo-bench-'));
  for (const name of readdirSync(DIST_DIR)) symlinkSync(resolve(DIST_DIR, name), join(siteDir, name));
  const running = await startService({ port: 0, dataDir: null, distDir: siteDir, control: true, demo: false });
  const { user, longChatId } = seedLarge(running.service, size);
  const peer = running.service.chats.membersOf(longChatId).find(({ userId }) => userId !== user.id);
  const peerLogin = running.service.users.get(peer?.userId ?? 0)?.login ?? '';

  // A profile on the disk: only there the browser keeps the compiled scripts of sites that are visited again.
  const context = await chromium.launchPersistentContext(profileDir, {
    executablePath: findBrowser(),
    args: UNLIMITED_FRAMES,
    baseURL: running.url,
    viewport: { width: 1280, height: 800 },
  });
  // What runs this script wraps named functions in a call that a page does not know.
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

/** A script of `page/`, as text that runs in any page. */
export const bundlePageScript = async (name: string): Promise<string> =>
  bundleScript(`import './scripts/bench/page/${name}.ts';`, await resolveConfig({}, 'build'));
