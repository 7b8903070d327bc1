import type { Page } from '@playwright/test';
import type { SimulatedShell } from '../../../src/platform/testing/simulated-shell.ts';
import type { ServiceControl } from './service-control.ts';

interface World {
  openShellAs: (
    login: string,
    options: { prepare: (shell: SimulatedShell) => void; platform?: 'android' | 'ios' },
  ) => Promise<{ page: Page; shell: SimulatedShell }>;
  service: ServiceControl;
}

/** Opens the app on a phone that also remembers the account of a second person. */
export async function openWithSecondAccount(
  { openShellAs, service }: World,
  login: string,
  secondLogin: string,
  platform?: 'android' | 'ios',
) {
  const [secondId, token] = await Promise.all([service.idOf(secondLogin), service.signIn(secondLogin)]);
  const { page, shell } = await openShellAs(login, {
    platform,
    prepare: ({ phone }) => phone.secureStore.set(`chat-auth-token:account:${secondId}`, token),
  });
  await page.locator('.list-pane').waitFor();
  await page.evaluate(
    ([id, name]) => {
      const accounts = JSON.parse(localStorage.getItem('chat-auth-accounts') ?? '[]') as object[];
      localStorage.setItem('chat-auth-accounts', JSON.stringify([...accounts, { id, name, lastUsedAt: 1 }]));
    },
    [secondId, secondLogin] as const,
  );
  await page.reload();
  await page.locator('.list-pane').waitFor();
  return { page, shell, secondId };
}

/** The id of the page's user. Undefined while the page gives way to that of another account. */
export const userOnScreen = (page: Page): Promise<string | undefined> =>
  page
    .evaluate(() => (JSON.parse(localStorage.getItem('chat-current-user') ?? '{}') as { id?: string }).id)
    .catch(() => undefined);
