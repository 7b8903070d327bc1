import { execSync } from 'node:child_process';
import { existsSync } from 'node:fs';
import { findBrowser } from './find-browser.ts';

/** Makes sure that there is a browser to test in, where the system lets us install one. */
export function installBrowser(): boolean {
  if (findBrowser()) return true;
  if (process.getuid?.() === 0 && existsSync('/etc/debian_version')) {
    console.log('Устанавливаем Chromium…');
    const install = 'apt-get install -y -qq --no-install-recommends';
    try {
      execSync(`apt-get update -qq && (${install} chromium-headless-shell || ${install} chromium)`, {
        stdio: 'inherit',
        env: { ...process.env, DEBIAN_FRONTEND: 'noninteractive' },
      });
    } catch {
      // Told below, together with every other reason to have none.
    }
    if (findBrowser()) return true;
  }
  console.error('Для проверок в браузере установите Chromium или Chrome, либо укажите путь к нему в CHROMIUM_PATH.');
  return false;
}
