/** Two devices of one person show the same page. Neither undoes what the other has saved since. */

import type { Page, Route } from '@playwright/test';
import { defaultCustomization } from '../../../src/core/stores/customization.ts';
import { composer, openGroup, rows } from '../conversation/message-log.ts';
import { button, openSection } from '../support/app-parts.ts';
import { putInBack, standInForDesktop } from '../support/background-tab.ts';
import { expect, test } from '../support/fixtures.ts';
import type { ServiceControl } from '../support/service-control.ts';

/** Clicks a switch, and waits until the service has the change. */
async function press(page: Page, name: string): Promise<void> {
  // The listener comes before the click so that a quick answer is not missed. A failed PUT does
  // not count, and the wait then ends in a timeout.
  const saved = page.waitForResponse((reply) => reply.request().method() === 'PUT' && reply.ok());
  await page.getByRole('switch', { name, exact: true }).click();
  await saved;
}

test('settings that are saved in blocks', async ({ openAs, service }) => {
  // Sets a known starting point, on which the count of buttons and the final list of tabs below
  // depend.
  await service.as('gleb', 'PUT /settings', { extendedSettings: { customization: defaultCustomization() } });
  const [one, other] = await Promise.all([openAs('gleb'), openAs('gleb')]);
  // Reads from the service, not from either page, so the checks see what was really saved.
  const settings = async () => {
    const { data } = await service.as('gleb', 'GET /me');
    return (data as { settings: Record<string, unknown> }).settings;
  };

  for (const page of [one, other]) await openSection(page, 'customization');
  await expect(other.getByText('4 из 5 кнопок')).toBeVisible();
  await press(one, 'Заметки');
  // The second device opened the section before the first press. If it sent the block as it was
  // then, 'notes' would be missing from the saved tabs.
  await press(other, 'Лента');
  const bottomTabs = ['saved', 'notes'];
  expect(await settings()).toMatchObject({ extendedSettings: { customization: { bottomTabs } } });
  await expect(other.getByRole('switch', { name: 'Заметки' })).toBeChecked();

  // Without the latest settings nothing is sent, and the user is told.
  const before = await settings();
  await service.disturb({ path: '^/me$', status: 503 });
  await one.getByRole('switch', { name: 'Заметки' }).click();
  await expect(one.getByText(/^Настройка не сохранена/)).toBeVisible();
  // The click would have turned the switch off. As nothing was saved, it has to show the saved
  // state again.
  await expect(one.getByRole('switch', { name: 'Заметки' })).toBeChecked();
  expect(await settings()).toEqual(before);

  // Only other apps show this switch.
  await openSection(other, 'chats');
  // Replaces the block behind the back of the open page. The press after it may change
  // escapeToClose only, and upToEdit must keep the false that was written here.
  await service.as('gleb', 'PUT /settings', { keyboardSettings: { escapeToClose: true, upToEdit: false } });
  await press(other, 'Escape — закрыть чат');
  expect(await settings()).toMatchObject({ keyboardSettings: { escapeToClose: false, upToEdit: false } });

  for (const page of [one, other]) await openSection(page, 'folders');
  const hidden = async () => (await settings()).extendedSettings as { hiddenFolderIds?: string[] };
  // Showing a folder takes its id out of the hidden list. This leaves personal, groups and bots,
  // and the next click on the other device takes out bots. An outdated list there would bring the
  // channels back.
  await button(one, 'Показать «Каналы»').click();
  await expect.poll(hidden).toMatchObject({ hiddenFolderIds: ['personal', 'groups', 'bots'] });
  await button(other, 'Показать «Боты»').click();
  await expect.poll(hidden).toMatchObject({ hiddenFolderIds: ['personal', 'groups'] });

  // The page closes before the latest settings have arrived.
  await service.disturb({ path: '^/me$', delayMs: 5000 });
  await button(other, 'Показать «Группы»').click();
  await other.goto('about:blank');
  await expect.poll(hidden).toMatchObject({ hiddenFolderIds: ['personal'] });
});

test('the chats and the order of folders', async ({ openAs, service }) => {
  await service.as('anna', 'POST /folders', { name: 'Дача' });
  const [one, other] = await Promise.all([openAs('anna'), openAs('anna')]);
  // Puts the chat at this position of the list into the folder through the context menu, as a user
  // would. Index 0 and index 1 give two different chats.
  const add = async (page: Page, index: number) => {
    await page.locator('.list-pane').getByRole('group').nth(index).click({ button: 'right' });
    await page.getByRole('menuitem', { name: 'Ещё действия' }).click();
    await page.getByRole('menuitem', { name: 'Папки чата' }).click();
    await page.getByRole('menuitem', { name: 'Дача' }).click();
  };
  const count = async () => {
    const { folders } = await service.as('anna', 'GET /folders');
    return (folders as { chatIds: unknown[] }[])[0]?.chatIds.length;
  };
  // The other device misses the news of the first change.
  await other.routeWebSocket(/./, (page) => {
    const server = page.connectToServer();
    server.onMessage((news) => {
      if (!String(news).includes('folders:update')) page.send(news);
    });
  });
  // The route applies only to sockets opened after it was set, so the page has to connect anew.
  await other.reload();
  await expect(other.getByRole('tab', { name: 'Дача' })).toBeVisible();
  await add(one, 0);
  await expect.poll(count).toBe(1);
  // This device still takes the folder for empty. Saving its own list plus one chat would leave
  // the count at 1, while 2 shows that the first chat was kept.
  await add(other, 1);
  await expect.poll(count).toBe(2);

  // The page closes before the latest folders have arrived.
  await service.as('anna', 'POST /folders', { name: 'Лес' });
  await openSection(one, 'folders');
  await service.disturb({ path: '^/folders$', method: 'GET', delayMs: 5000 });
  // The new folder stands second, so one step up puts 'Лес' before 'Дача'. The page is left at
  // once, while its request for the current folders is still held up.
  await button(one, 'Переместить «Лес»').press('ArrowUp');
  await one.goto('about:blank');
  const names = async () => {
    const { folders } = await service.as('anna', 'GET /folders');
    return (folders as { name: string }[]).map(({ name }) => name);
  };
  await expect.poll(names).toEqual(['Лес', 'Дача']);
});

test('a folder that one moves while another is deleted', async ({ openAs, service }) => {
  for (const name of ['Дача', 'Лес', 'Сад', 'Дом']) await service.as('anna', 'POST /folders', { name });
  const folders = async () => (await service.as('anna', 'GET /folders')).folders as { id: string; name: string }[];
  const page = await openAs('anna');
  await openSection(page, 'folders');
  await button(page, 'Переместить «Сад»').hover();
  // The button stays down during the deletion, so the drag begins with four folders and ends with
  // three.
  await page.mouse.down();
  await button(page, 'Переместить «Лес»').hover();
  // The first folder is 'Дача', which takes no part in the drag but shifts the positions of all
  // the others.
  await service.as('anna', `DELETE /folders/${(await folders())[0]?.id}`);
  // The page must know of the deletion before the drop, otherwise the test would check an ordinary
  // move.
  await expect(button(page, 'Переместить «Дача»')).toHaveCount(0);
  await page.mouse.up();
  // Moving 'Сад' over 'Лес' turns Дача, Лес, Сад, Дом into Дача, Сад, Лес, Дом. Without the
  // deleted folder, Сад, Лес, Дом remain.
  await expect.poll(async () => (await folders()).map(({ name }) => name)).toEqual(['Сад', 'Лес', 'Дом']);
});

test('others do not learn what one reads after forbidding it on another device', async ({ openAs, service }) => {
  const chatId = await openGroup(service, ['anna', 'gorod041']);
  const page = await openAs('gorod041');
  await standInForDesktop(page.context());
  await page.goto(`/m/${chatId}`);
  await expect(composer(page)).toBeVisible();
  await putInBack(page);
  // Saved through the service and not through the page, like a change made on another device.
  await service.as('gorod041', 'PUT /settings', { extendedSettings: { readReceipts: false } });
  await service.as('anna', `POST /chats/${chatId}/messages`, { body: 'Ты спишь?' });
  await expect(rows(page)).toHaveText(/Ты спишь/);

  // The answer is late, but not so late that the page would go on without it.
  await page.clock.install();
  // From here the page's timers move only when the test advances them, so the lateness of the
  // answer is exact and does not depend on the speed of the machine.
  await page.clock.pauseAt(Date.now() + 5000);
  // The handler hands the request over without answering it, so it hangs until continue() is
  // called below. With times set to 1, later requests for the user pass normally.
  const question = new Promise<Route>((resolve) => void page.route(/\/me$/, resolve, { times: 1 }));
  await putInBack(page, false);
  const answer = await question;
  // One second of page time goes by with the question still open. A page that reported the message
  // as read meanwhile would fail the last check.
  await page.clock.runFor(1000);
  await answer.continue();
  const unread = async () =>
    ((await service.as('gorod041', `GET /chats/${chatId}`)).chat as { unreadCount: number }).unreadCount;
  // The reader's own counter still drops to zero. Forbidding receipts hides the reading from the
  // sender and does not keep the chat unread.
  await expect.poll(unread).toBe(0);
  const { messages } = await service.as('anna', `GET /chats/${chatId}/messages`);
  expect((messages as { status: string }[]).at(-1)?.status).not.toBe('read');
});

test('the links of the profile', async ({ openAs, service }) => {
  const [one, other] = await Promise.all([openAs('vera'), openAs('vera')]);
  // Both forms are open before anything is saved, so the second one starts without the link that
  // the first is about to save.
  for (const page of [one, other]) {
    await openSection(page, 'account');
    await page
      .getByRole('region', { name: 'Расширенные настройки профиля' })
      .getByRole('button', { name: /^Публичные ссылки/ })
      .click();
  }
  const save = async (page: Page, label: string, link: string) => {
    await page.getByLabel(label).fill(link);
    await button(page, 'Сохранить ссылки').click();
    await expect(page.getByText('Изменения сохранены')).toBeVisible();
  };
  await save(one, 'Сайт', 'https://vera.example');
  await save(other, 'VK URL', 'https://vk.example/vera');
  // The field was not touched on this device, so it must take over the other's value and not send
  // its own empty one.
  await expect(other.getByLabel('Сайт')).toHaveValue('https://vera.example');
  const { data } = await service.as('vera', 'GET /me');
  // Accepts both orders, as the place of the two links in the answer does not matter.
  expect(JSON.stringify(data)).toMatch(/vera\.example.*vk\.example|vk\.example.*vera\.example/);
});

test.describe('a form that was only opened', () => {
  const me = async (service: ServiceControl, login: string) => (await service.as(login, 'GET /me')).data;

  test('leaves the name of a folder as the phone has changed it', async ({ openAs, service }) => {
    await service.as('anna', 'POST /folders', { name: 'Дача' });
    const [{ id }] = (await service.as('anna', 'GET /folders')).folders as [{ id: string }];
    const page = await openAs('anna');
    await openSection(page, 'folders');
    await button(page, 'Переименовать «Дача»').click();
    const field = page.getByLabel('Название папки');
    await expect(field).toHaveValue('Дача');
    await service.as('anna', `PATCH /folders/${id}`, { name: 'Лес' });
    await expect(button(page, 'Скрыть «Лес»')).toBeVisible();
    // The user has typed nothing, so the open field follows the new name. Keeping 'Дача' would
    // risk writing it back when the form closes.
    await expect(field).toHaveValue('Лес');
    // Moving the focus away closes the form. This is the moment when an unchanged name could be
    // sent by mistake.
    await page.getByLabel('Новая папка').click();
    await expect(field).toBeHidden();
    // Changes of folders follow each other.
    await page.getByLabel('Новая папка').fill('Сад');
    await page.keyboard.press('Enter');
    await expect(button(page, 'Скрыть «Сад»')).toBeVisible();
    expect((await service.as('anna', 'GET /folders')).folders).toMatchObject([{ name: 'Лес' }, { name: 'Сад' }]);
    // Holds only what the page itself sent. The folder created and renamed through the service as
    // the same user does not appear here.
    expect((await service.changesBy('anna')).filter((change) => change.includes('/folders'))).toEqual([
      'POST /folders',
    ]);
  });

  test('saves a choice of the phone again, instead of its own old one', async ({ openAs, service }) => {
    const page = await openAs('vera');
    await openSection(page, 'privacy');
    await button(page, /^Номер телефона/).click();
    // The dialog has to be open before the phone's change, so that it begins with the old choice.
    await expect(page.getByRole('dialog').getByRole('button', { name: 'Все', exact: true })).toBeVisible();
    await service.as('vera', 'PUT /privacy', { phoneVisibility: 'nobody' });
    const sent = page.waitForRequest((request) => request.method() === 'PUT');
    await button(page, 'Сохранить').click();
    // Nothing was chosen in the dialog, so saving must repeat the phone's 'nobody' and not the
    // value that the dialog opened with.
    expect((await sent).postDataJSON()).toEqual({ phoneVisibility: 'nobody' });
    await expect(button(page, /^Номер телефона/)).toContainText('Никто');
  });

  test('saves the icon that this device remembers only if the phone has chosen none', async ({ openAs, service }) => {
    const page = await openAs('igor');
    // Leaves the device with an icon that the service does not know of, which gives the page a
    // reason to save one.
    await page.evaluate(() => localStorage.setItem('chat:app-icon', 'universe'));
    await expect(page.locator('.list-pane')).toBeVisible();
    // Registered before the section opens, since opening it is what makes the page save. Requests
    // without a body count as no match.
    const sent = page.waitForRequest((request) => request.postData()?.includes('appIcon') ?? false);
    // The phone chooses while the page reads the settings again. Earlier, the page could learn of it, and have nothing to save.
    await service.disturb({ path: '^/me$', delayMs: 60_000, times: 9 });
    await openSection(page, 'chats');
    await expect(page.getByText('Формат времени')).toBeVisible();
    await service.as('igor', 'PUT /settings', { extendedSettings: { appIcon: 'premium' } });
    await service.calm();
    await service.letGo();
    // The page does send an icon, but it must be the phone's 'premium' and not the remembered
    // 'universe'.
    expect((await sent).postDataJSON()).toMatchObject({ extendedSettings: { appIcon: 'premium' } });
  });

  test('saves no old name and no old personal details', async ({ openAs, service }) => {
    const page = await openAs('gleb');
    await openSection(page, 'account');
    await button(page, /^Имя/).click();
    // Waits until the form has been filled with the present name, so that the phone's change makes
    // it outdated.
    await expect(page.getByLabel('Отображаемое имя')).not.toHaveValue('');
    await service.as('gleb', 'PATCH /profile', { username: 'Глеб с телефона' });
    await button(page, 'Сохранить').click();

    await button(page, /^Дата рождения/).click();
    // The one field that the user really changes here. It must survive when the birth date is
    // refreshed underneath it.
    await page.getByLabel('Семейное положение').selectOption('В активном поиске');
    await service.as('gleb', 'PATCH /profile', { birthDate: '1990-05-17' });
    // With the next connection, the page also asks for its user.
    await service.dropSockets('gleb');
    // Saving earlier could send the form before the new date has arrived, so the test waits for
    // the untouched field to show it.
    await expect(page.getByLabel('Дата рождения')).toHaveValue('1990-05-17');
    await button(page, 'Сохранить').click();
    await expect(button(page, /^Дата рождения/)).toContainText('17 мая 1990');
    // All three values must stand together: the name and the date from the phone, and the
    // relationship status from this page.
    expect(await me(service, 'gleb')).toMatchObject({
      user: { username: 'Глеб с телефона', birthDate: '1990-05-17', relationshipStatus: 'В активном поиске' },
    });
  });
});
