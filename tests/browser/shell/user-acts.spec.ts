/** What the app takes a press for, and whose the keys are, while the service or the line is slow. */

import type { Page } from '@playwright/test';
import { findBrowser } from '../../../scripts/lib/find-browser.ts';
import { composer, record, writeRecords } from '../conversation/message-log.ts';
import { FAKE_DEVICES } from '../support/call-senses.ts';
import { expect, test } from '../support/fixtures.ts';

test.use({ launchOptions: { executablePath: findBrowser(), args: FAKE_DEVICES } });

const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true });

test('a notice about the open chat is pressed away without disturbing its reader', async ({ openAs, service }) => {
  const { chat } = await service.as('anna', 'POST /chats/channel', { title: 'Прибой', description: '' });
  const id = String((chat as { id: number }).id);
  await writeRecords(service, 'anna', id, [1, 40]);
  const page = await openAs('anna', { path: `/m/${id}` });
  await expect(record(page, 40)).toBeInViewport();

  const occupations: [begin: () => Promise<void>, isGoingOn: () => Promise<void>][] = [
    [() => record(page, 10).scrollIntoViewIfNeeded(), () => expect(record(page, 10)).toBeInViewport()],
    [() => button(page, 'Записать голос').click(), () => button(page, 'Отменить запись').click()],
    [
      async () => {
        await record(page, 39).getByRole('button', { name: 'комментари' }).click();
        await composer(page).fill('Начато');
      },
      () => expect(composer(page)).toHaveValue('Начато'),
    ],
  ];
  for (const [begin, isGoingOn] of occupations) {
    await service.disturb({ method: 'POST', path: '/messages$', status: 400, message: 'Сейчас нельзя', delayMs: 2000 });
    await composer(page).fill('Не дойдёт');
    await composer(page).press('Enter');
    await begin();
    const notice = page.getByTitle('Скрыть').filter({ hasText: 'Сейчас нельзя' });
    await notice.click({ timeout: 5000 });
    await expect(notice).toHaveCount(0);
    await page.waitForTimeout(500);
    await isGoingOn();
  }
});
