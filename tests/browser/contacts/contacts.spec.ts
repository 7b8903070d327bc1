/** Contacts: from the phone's address book, by search, and on their birthdays. */

import type { Page } from '@playwright/test';
import { button } from '../support/app-parts.ts';
import { expect, test } from '../support/fixtures.ts';

/**
 * Returns only once the heading is visible, so callers can use the buttons of the screen at once.
 * A reload leaves the screen, so it has to be called again afterwards.
 */
async function openContacts(page: Page) {
  await page.getByRole('navigation').getByRole('button', { name: 'Меню' }).click();
  await button(page, 'Контакты').last().click();
  await expect(page.getByRole('heading', { name: 'Контакты' })).toBeVisible();
}

test('contacts of the address book are found by each of their numbers, and can be invited and deleted', async ({
  openShellAs,
  service,
}) => {
  const contacts = [
    { id: '1', name: 'Лариса из банка', phones: ['+7 900 555-00-41'] },
    { id: '2', name: 'Капитан', phones: ['112', '8 (900) 000-00-09'] },
  ];
  const { page } = await openShellAs('timur', {
    prepare: ({ phone }) => {
      phone.contacts = contacts;
      phone.permissions.contacts = 'denied';
    },
  });
  await openContacts(page);
  await button(page, 'Подключить всю книгу').click();
  await expect(page.getByRole('dialog', { name: 'Нет доступа к контактам' })).toBeVisible();
  await page.keyboard.press('Escape');

  // Picking contacts has to work even though access to the whole book has just been denied.
  await button(page, 'Выбрать контакты').click();
  // A failed search does not tell whether the person has an account. The page must report the
  // failure and must not open the dialog that offers an invitation.
  await service.disturb({ path: '^/users/search', times: 4, status: 503 });
  await button(page, /Лариса из банка/).click();
  await expect(page.getByText('Поиск временно недоступен')).toBeVisible();
  await expect(page.getByRole('dialog')).toHaveCount(0);
  await service.calm();
  await button(page, /Лариса из банка/).click();
  await expect(page.getByRole('dialog', { name: 'Лариса из банка' })).toContainText('Можно отправить приглашение');
  await button(page, 'Закрыть').click();

  await button(page, 'Отключить и удалить сохранённые контакты').click();
  await expect(button(page, /Лариса из банка/)).toHaveCount(0);
  await page.reload();
  await openContacts(page);
  // Waits until the screen is ready. Before that, a count of zero would hold even if the contact
  // were still stored.
  await expect(button(page, 'Подключить всю книгу')).toBeEnabled();
  await expect(button(page, /Лариса из банка/)).toHaveCount(0);
});

test('the second number of a contact leads to the right person, with whatever signs it is written', async ({
  openShellAs,
}) => {
  const { page } = await openShellAs('timur', {
    prepare: ({ phone }) => {
      // Direction marks, no-break spaces and non-breaking hyphens surround the digits, and the
      // number starts with 8 instead of +7. Removing only plain spaces and hyphens would not be
      // enough to find it.
      const asOnPhones = '\u202d8\u00a0(900)\u00a0000\u201100\u201109\u202c';
      phone.contacts = [{ id: '2', name: 'Капитан', phones: ['+7 900 555-00-41', asOnPhones] }];
    },
  });
  await openContacts(page);
  await button(page, 'Подключить всю книгу').click();
  // The first number is the one that ends in an invitation in the test above, so only the second
  // can lead to this person.
  await button(page, /Капитан/).click();
  await expect(page.getByRole('main').getByText('Глеб Осокин').first()).toBeVisible();
});

test('a friend’s birthday is shown above the chats until the user closes it', async ({ openAs }) => {
  const [pavel, olga] = [await openAs('pavel'), await openAs('olga')];
  // Requests made through the page share its cookies, so each page is told the id of its own user.
  const idOf = async (page: Page): Promise<number> =>
    (await (await page.request.get('/api/chat/me')).json()).data.user.id;
  // Taken from the browser's clock, because its time zone may give another date than that of the
  // test runner. Months count from 0, so 5 March becomes `1990-03-05`.
  const today = await olga.evaluate(() => {
    const now = new Date();
    return `1990-${String(now.getMonth() + 1).padStart(2, '0')}-${String(now.getDate()).padStart(2, '0')}`;
  });
  await olga.request.patch('/api/chat/profile', { data: { birthDate: today } });
  await pavel.request.post('/api/profile/friends/add', { data: { userId: await idOf(olga) } });
  await olga.request.post('/api/profile/friends/accept', { data: { userId: await idOf(pavel) } });
  // The page was opened before the two became friends, so it has to load again.
  await pavel.reload();

  const banner = pavel.getByRole('region', { name: 'Дни рождения сегодня' });
  await banner.getByRole('button', { name: 'Ольга Лунина' }).click();
  await expect(pavel.getByRole('main').getByText('Ольга Лунина').first()).toBeVisible();
  // Opening the chat has left the banner in place; only this button closes it.
  await banner.getByRole('button', { name: 'Скрыть дни рождения' }).click();
  await expect(banner).toHaveCount(0);

  // Starts to listen before the reload, or a quick response could be missed. The banner's absence
  // means something only after the birthdays have arrived.
  const asked = pavel.waitForResponse(/friends\/birthdays/);
  await pavel.reload();
  await asked;
  await expect(banner).toHaveCount(0);
});
