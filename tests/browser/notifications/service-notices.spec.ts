/*
 * Plays a user whose notices, announcements and broadcasts come from the service while pages are
 * open. The `service` fixture sends or puts the items and can make a request fail or wait,
 * `openAs` opens a page for a named user, and the tests then compare what the tabs show. What a
 * test stores with `service.put` it takes back with a `put` that has no value, so an early exit
 * between the two leaves the item in the service. The last test has no such item and hands a push
 * straight to the worker.
 */
import { expect, test } from '../support/fixtures.ts';
import { PushWorker } from '../support/push-worker.ts';

test('notices can be read, hidden and deleted, and come back when the service refuses', async ({ openAs, service }) => {
  for (const title of ['Первая новость', 'Вторая новость']) await service.notify('timur', { title });
  const page = await openAs('timur');
  // The name of the button carries the number of unread notices, here the two sent before the page
  // opened.
  await page.getByRole('button', { name: 'Уведомления, 2' }).click();
  await expect(page.getByText('2 новых')).toBeVisible();

  // This one arrives while the inbox is already open, and its `actionUrl` is what the press below
  // has to follow to the list of devices.
  await service.notify('timur', { title: 'Новый вход', body: 'С ноутбука', actionUrl: '/settings/devices' });
  const inbox = page.getByRole('region', { name: 'Сегодня' });
  await expect(inbox.getByRole('button', { name: 'Новый вход' })).toBeVisible();
  await page.waitForTimeout(400); // Nobody can mean what has only just appeared, so such a press is dropped.
  await inbox.getByRole('button', { name: 'Новый вход' }).click();
  await expect(page.getByText('Активен сейчас')).toBeVisible();

  await page.goto('/m');
  // Three notices were sent and one was opened, which counts as reading it, so the number is 2
  // again after a full load.
  await page.getByRole('button', { name: 'Уведомления, 2' }).click();
  await page.getByRole('tab', { name: 'Новые' }).click();
  await expect(inbox.getByRole('button', { name: 'Новый вход' })).toBeHidden();
  await inbox.getByText('Первая новость').hover();
  // Two notices are left under this tab, and the last button belongs to the older one: Вторая
  // новость is still there further down. The counter goes from 2 to 1.
  await inbox.getByTitle('Скрыть').last().click();
  await expect(page.getByText('1 новое')).toBeVisible();

  // One refusal is ordered and it is used up by the first deletion, so the same two presses
  // succeed the second time without any further setup.
  await service.disturb({ method: 'DELETE', path: '^/system-notifications', status: 500, message: 'Не сейчас' });
  await page.getByTitle('Удалить все').click();
  // The first press only asks for confirmation. Several elements can match this name by now, and
  // `last()` takes the one that comes last in the document.
  await page.getByRole('button', { name: 'Удалить все' }).last().click();
  await expect(page.getByText('Не сейчас')).toBeVisible();
  await expect(inbox.getByText('Вторая новость')).toBeVisible();
  await page.getByTitle('Удалить все').click();
  await page.getByRole('button', { name: 'Удалить все' }).last().click();
  await expect(page.getByText('Новых уведомлений нет')).toBeVisible();
});

test('a list that loads while a notice is being hidden does not show it again', async ({ openAs, service }) => {
  await service.notify('timur', { title: 'Первая новость' });
  const page = await openAs('timur');
  await page.getByRole('button', { name: 'Уведомления, 1' }).click();
  const inbox = page.getByRole('region', { name: 'Сегодня' });
  // Holding the answer for three seconds keeps the hiding unfinished while the second notice
  // arrives and the list loads, which is the moment under test.
  await service.disturb({ method: 'POST', path: '/hide$', delayMs: 3000 });
  await inbox.getByText('Первая новость').hover();
  await inbox.getByTitle('Скрыть').click();
  await service.notify('timur', { title: 'Вторая новость' });
  await expect(inbox.getByText('Вторая новость')).toBeVisible();
  // `count()` reads the page once, at the moment the new list is visible. An expectation that
  // retries would wait until a notice that had come back was gone again, and would miss it.
  expect(await inbox.getByText('Первая новость').count()).toBe(0);
  await expect(page.getByText('1 новое')).toBeVisible();
});

test('an announcement closes in all tabs, and returns only with a new text', async ({ openAs, service }) => {
  // Both calls share the same `id`, and only the revision and the title differ, so the second is a
  // new text of the same announcement and not another one.
  const notice = (revision: number, title: string) => ({
    id: '0d9f6c1e-0000-4000-8000-000000000001',
    revision,
    service: 'chat',
    title,
    text: 'Ночью связь может прерываться',
    dismissible: true,
    position: 1,
    links: [{ label: 'Подробнее', url: 'https://status.example/' }],
  });
  await service.put('notices', 'works', notice(1, 'Работы ночью'));
  const page = await openAs('pavel', { path: '/login' });
  // A second tab of the same browser context shares its storage with the first, unlike a page
  // opened by another `openAs`.
  const other = await page.context().newPage();
  await other.goto('/m');
  await page.getByRole('button', { name: 'Работы ночью' }).click();
  await expect(page.getByRole('link', { name: 'Подробнее' })).toHaveAttribute('rel', 'noopener noreferrer');
  await expect(other.getByText('Работы ночью')).toBeVisible();
  await page.getByTitle('Скрыть уведомление').click();
  // Nothing is done in the second tab before this check, so the hiding has to reach it from the
  // first one without a reload.
  await expect(other.getByText('Работы ночью')).toBeHidden();

  await service.put('notices', 'works', notice(2, 'Работы перенесены'));
  // Plays the user coming back to this tab. The event is sent by hand because the test never
  // really moves the focus between windows.
  await other.evaluate(() => dispatchEvent(new Event('focus')));
  await expect(other.getByText('Работы перенесены')).toBeVisible();
  await service.put('notices', 'works');
});

test('a hidden broadcast is followed by the next one and returns after ten minutes', async ({ openAs, service }) => {
  // The `mailto:` address is deliberate test data: a button with such a target must not become a
  // link, which the count of zero links below checks.
  const broadcast = (id: number, title: string) => ({
    id,
    title,
    body: '',
    closeable: true,
    buttonUrl: 'mailto:a@b.c',
  });
  // Both broadcasts are active from the start, but the banner shows them one at a time, beginning
  // with the first.
  await service.put('broadcasts', 1, broadcast(1, 'Ярмарка'));
  await service.put('broadcasts', 2, broadcast(2, 'Концерт'));
  const page = await openAs('marina');
  const banner = page.getByRole('region', { name: 'Объявление Таво.Чат' });
  await expect(banner).toContainText('Ярмарка');
  await expect(banner.getByRole('link')).toHaveCount(0);
  const other = await page.context().newPage();
  await other.goto('/m');
  await expect(other.getByText('Ярмарка', { exact: true })).toBeVisible();

  // The clock has to be replaced before the hiding, so that the moment of hiding and the later
  // jump are measured by the same fake time.
  await page.clock.install();
  await banner.getByTitle('Скрыть объявление').click();
  await expect(banner).toContainText('Концерт');
  await expect(other.getByText('Концерт', { exact: true })).toBeVisible();
  // This is 601 seconds, one second more than the ten minutes for which the broadcast stays
  // hidden.
  await page.clock.fastForward('10:01');
  await expect(banner).toContainText('Ярмарка');
  await service.put('broadcasts', 1);
  await service.put('broadcasts', 2);
});

test('the chats keep their place while the announcements above them load, even changed ones', async ({
  openAs,
  service,
}) => {
  await service.put('broadcasts', 1, { id: 1, title: 'Ярмарка', body: '', closeable: true });
  // The page starts outside the chats, because an init script only runs in documents that are
  // loaded after it was added.
  const page = await openAs('anna', { path: '/health' });
  const notice = page.getByRole('region', { name: 'Системные уведомления' });
  const announcement = page.getByRole('region', { name: 'Объявление Таво.Чат' });
  await page.addInitScript(() => {
    // Collects the distinct heights at which the first chat row was ever drawn, looked up in every
    // frame. A row that never moves leaves exactly one number, and a jump of even one pixel adds
    // another. Each load starts with a new window and so with an empty set.
    const places = new Set<number>();
    Object.assign(window, { places });
    const look = () => {
      const row = document.querySelector('[data-chat-id]');
      if (row) places.add(Math.round(row.getBoundingClientRect().top));
      requestAnimationFrame(look);
    };
    look();
  });
  const readPlaces = () => page.evaluate(() => [...(window as unknown as { places: Set<number> }).places]);

  await page.goto('/m');
  await expect(page.getByRole('region', { name: 'Истории' })).toBeVisible();
  await expect(announcement).toBeVisible();
  expect(await readPlaces()).toHaveLength(1);

  const works = { id: '0d9f6c1e-0000-4000-8000-000000000002', revision: 1, service: '*', title: 'Работы', text: '' };
  await service.put('notices', 'works', { ...works, dismissible: true, position: 1, links: [] });
  await page.reload();
  await expect(notice).toBeVisible();
  // The service no longer has the broadcast, but the page showed it last time. During the next
  // load it has to stay even after the answer arrives, since removing it would pull the chats
  // upwards.
  await service.put('broadcasts', 1);
  // The wait begins before the reload, or a quick answer could pass unnoticed.
  const answer = page.waitForResponse(/broadcasts\/active/);
  await page.reload();
  await answer;
  await expect(notice).toBeVisible();
  await expect(announcement).toBeVisible();
  // The first number is the place of the row below both banners, and the remaining ones would be
  // jumps.
  const [before = 0, ...others] = await readPlaces();
  expect(others).toEqual([]);

  // Only this load leaves the broadcast out from the beginning, so the row stands higher than
  // before and its `top` is smaller.
  await page.reload();
  await expect(notice).toBeVisible();
  await expect(announcement).toBeHidden();
  const [after] = await readPlaces();
  expect(after).toBeLessThan(before);
  await service.put('notices', 'works');
});

test('a notice without a target opens in a dialog', async ({ openAs }) => {
  const page = await openAs('gleb', { worker: true });
  await expect(page.getByTitle('Меню', { exact: true })).toBeVisible();
  const worker = await PushWorker.of(page);
  // There is an `actionUrl`, but this address does not count as a target, so the click has to open
  // the dialog. The label and the time end up together in one line there.
  const data = {
    type: 'security',
    accountLabel: 'Глеб',
    at: '2026-06-10T14:20:00+03:00',
    actionUrl: 'http://a.example',
  };
  await worker.deliver({ data, notification: { title: 'Подтвердите почту', body: 'Ссылка уже в письме' } });
  // The notification has to be on display first, as the click looks it up by its title.
  await expect.poll(async () => (await worker.shown()).length).toBe(1);
  await worker.click('Подтвердите почту');
  const dialog = page.getByRole('dialog', { name: 'Подтвердите почту' });
  await expect(dialog).toContainText('Ссылка уже в письме');
  await expect(dialog).toContainText('Глеб · 10.06.2026, 14:20');
  await dialog.getByRole('button', { name: 'Понятно' }).click();
  await expect(dialog).toBeHidden();
});
