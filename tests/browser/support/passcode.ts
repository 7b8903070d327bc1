/*
 * Puts one record of a salted passcode hash into the page's localStorage and, if a shell is given,
 * into its secure store too, then reloads so that the app starts with it.
 */
import { createHash } from 'node:crypto';
import type { Page } from '@playwright/test';
import type { SimulatedShell } from '../../../src/platform/testing/simulated-shell.ts';
import { expect } from './fixtures.ts';

/** Sets the passcode 1234 in the way the settings do, and reloads the app. */
export async function usePasscode(page: Page, { after = 0, shell }: { after?: number; shell?: SimulatedShell } = {}) {
  await expect(page.locator('.app-root')).toBeVisible();
  // The hash covers salt, colon and passcode, so the salt here must equal the one in the record.
  const hash = createHash('sha256').update('salt:1234').digest('hex');
  const record = JSON.stringify({ salt: 'salt', hash, lockAfterMs: after });
  shell?.phone.secureStore.set('chat-app-lock', record);
  await page.evaluate(
    ([text, delay]) => {
      localStorage.setItem('chat-secure:chat-app-lock', text);
      localStorage.setItem('chat-lock-enabled', '1');
      localStorage.setItem('chat-lock-after', delay);
      // Counts as activity just before the reload, in milliseconds like the delay.
      localStorage.setItem('chat-lock-last-active', String(Date.now()));
    },
    [record, String(after)] as const,
  );
  await page.reload();
}
