/*
 * Looks for a browser, tries to install one with apt-get as root on Debian-like systems, and tells
 * the caller whether one is there.
 */
import { execSync } from 'node:child_process';
import { existsSync } from 'node:fs';
import { findBrowser } from './find-browser.ts';

/** Installs a browser for the tests if there is none and the system allows it. */
export function installBrowser(): boolean {
  if (findBrowser()) return true;
  if (process.getuid?.() === 0 && existsSync('/etc/debian_version')) {
    console.log('Устанавливаем Chromium…');
    const install = 'apt-get install -y -qq --no-install-recommends';
    try {
      // The full browser is tried only if the package without a window fails.
      execSync(`apt-get update -qq && (${install} chromium-headless-shell || ${install} chromium)`, {
        stdio: 'pipe',
        maxBuffer: Infinity,
        env: { ...process.env, DEBIAN_FRONTEND: 'noninteractive' },
      });
    } catch (error) {
      // A failed installation is only printed; the search below decides the result.
      console.error(String((error as { stderr?: Buffer }).stderr ?? error));
    }
    if (findBrowser()) return true;
  }
  console.error('Для проверок в браузере установите Chromium или Chrome, либо укажите путь к нему в CHROMIUM_PATH.');
  return false;
}
