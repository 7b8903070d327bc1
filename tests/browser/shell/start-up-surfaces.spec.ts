/**
 * The screens that can appear before the chats: pictures of the service, updates of the phone app, and one question.
 */

import type { Page } from '@playwright/test';
import type { SimulatedShell } from '../../../src/platform/testing/simulated-shell.ts';
import { button, openChat } from '../support/app-parts.ts';
import { expect, test } from '../support/fixtures.ts';

/**
 * The dialogs are found by their accessible names, so a test that waits for one screen cannot
 * mistake another for it.
 */
const carousel = (page: Page) => page.getByRole('dialog', { name: 'Обзор приложения' });
const update = (page: Page) => page.getByRole('dialog', { name: 'Обновление' });
const question = (page: Page) => page.getByRole('dialog', { name: 'Откуда вы узнали о Таволен' });
/** When the chats are visible, no such screen is due any more. */
const chats = (page: Page) => page.locator('.list-pane');

test.describe('pictures of the service', () => {
  // `more` is spread last, so it can replace a default such as `images` as well as add fields. The
  // id also goes into the query of the default image address: the file is the same logo, but a
  // test can tell from `src` whether `news` or `ad` is on the screen.
  const picture = (id: string, type: string, more: object = {}) => ({
    id,
    type,
    version: 'all',
    images: [`/assets/logo.png?${id}`],
    ...more,
  });

  test.afterEach(async ({ service }) => {
    for (const id of ['hello', 'news', 'ad', 'force']) await service.put('screens', id);
  });

  test('the welcome appears once before the sign-in, and news and advertisements after it', async ({
    visits,
    service,
  }) => {
    const images = ['/assets/logo.png?1', '/assets/logo.png?2', '/missing.png'];
    // The advertisement is put before the news but expected after it, so the order on the screen
    // cannot simply be the order of these calls.
    await service.put('screens', 'ad', picture('ad', 'advertisement'));
    await service.put('screens', 'news', picture('news', 'update'));
    await service.put('screens', 'hello', picture('hello', 'welcome', { images }));
    const context = await visits.begin({ phone: true });
    const page = await context.newPage();
    await page.goto('/');

    await expect(carousel(page)).toContainText('1 / 3');
    await button(page, 'Экран 3').tap();
    await button(page, 'Прочитал').tap();
    await expect(carousel(page)).toBeHidden();
    await expect(button(page, /Войти/).first()).toBeVisible();

    // `context.request` shares its cookies with the pages of the context, so the next `goto` opens
    // the app as anna without going through the sign-in form.
    await context.request.post('/__control/sign-in', { data: { login: 'anna' } });
    await page.goto('/m');
    await expect(carousel(page).getByRole('img')).toHaveAttribute('src', /news/);
    await button(page, 'Пропустить').tap();
    await expect(carousel(page).getByRole('img')).toHaveAttribute('src', /ad/);
    await page.keyboard.press('Escape');
    await expect(carousel(page)).toBeHidden();

    // After a reload, only new pictures appear.
    await service.put('screens', 'news', picture('more', 'update'));
    // The key `news` now holds a picture with the id `more`, which this user has not seen. Once it
    // is confirmed the carousel has to go, which also shows that the advertisement closed with
    // Escape is not waiting behind it.
    await page.reload();
    await expect(carousel(page).getByRole('img')).toHaveAttribute('src', /more/);
    await button(page, 'Прочитал').tap();
    await expect(carousel(page)).toBeHidden();
  });

  test('keys, the wheel and a long enough drag turn the pages', async ({ openAs, service }) => {
    const images = ['/assets/logo.png?1', '/assets/logo.png?2', '/assets/logo.png?3'];
    await service.put('screens', 'hello', picture('hello', 'welcome', { images }));
    const page = await openAs('anna', { path: '/m?screens=1' });
    const drag = async (distance: number) => {
      await page.mouse.move(640, 300);
      await page.mouse.down();
      await page.mouse.move(640 + distance, 320);
      await page.mouse.up();
    };

    await expect(carousel(page)).toContainText('1 / 3');
    // The two drags enclose the limit: 63 pixels to the left stay at `1 / 3`, and 64 turn to `2 /
    // 3`. A change of the threshold in the carousel has to be followed here.
    await drag(-63);
    await expect(carousel(page)).toContainText('1 / 3');
    await drag(-64);
    await expect(carousel(page)).toContainText('2 / 3');
    await page.mouse.wheel(0, 120);
    await page.mouse.wheel(0, -120); // This still belongs to the same turn of the wheel.
    await expect(carousel(page)).toContainText('3 / 3');
    await page.keyboard.press('Home');
    await expect(carousel(page)).toContainText('1 / 3');
    await button(page, 'Следующий экран').click();
    await expect(carousel(page)).toContainText('2 / 3');
  });

  test('a forced update appears only in the phone shell, never in a browser', async ({
    openShellAs,
    openAs,
    service,
  }) => {
    const cta = { label: 'Обновить', url: 'https://example.org/new' };
    await service.put('screens', 'force', picture('force', 'force_update', { cta }));
    // The welcome gives the browser at the end something to show. Seeing `hello` there proves that
    // pictures do reach a browser and that the forced update did not take its place.
    await service.put('screens', 'hello', picture('hello', 'welcome'));
    const { page, shell } = await openShellAs('anna');

    await expect(carousel(page)).toContainText('Нужно обновить приложение');
    // Neither Escape, nor "back", nor the press on its own button may close this screen. Exactly
    // one opened address is expected, so the first two must not open it either.
    await page.keyboard.press('Escape');
    await shell.pressBack();
    await button(page, 'Обновить').tap();
    await expect.poll(() => shell.phone.openedUrls).toEqual([cta.url]);
    await expect(carousel(page)).toContainText('Нужно обновить приложение');
    await expect(button(page, 'Пропустить')).toHaveCount(0);

    const browser = await openAs('anna', { phone: true });
    await expect(carousel(browser).getByRole('img')).toHaveAttribute('src', /hello/);
  });
});

test.describe('an update of the phone app', () => {
  test.afterEach(({ service }) => service.put('releases', 'android'));

  const letUpdate = ({ phone }: SimulatedShell) => {
    phone.mayUpdateItself = true;
  };
  // Turns `http:` in the address into `https:`. An address that already has `https:` stays as it
  // is, since it does not contain `http:`. The notes hold a blank line, and the test below expects
  // two list items from them, not three.
  const release = (url: string, more: object = {}) => ({
    apkUrl: `${url.replace('http:', 'https:')}/assets/apk/chat/chat.apk`,
    versionCode: 101,
    versionName: ' v1.1.0',
    mandatory: false,
    notes: 'Быстрее\n\n Тише ',
    ...more,
  });

  test('can be postponed, permitted, downloaded and installed', async ({ openShellAs, service }) => {
    await service.put('releases', 'android', release(service.url));
    const { page, shell } = await openShellAs('anna', { prepare: letUpdate });
    const callsOf = (method: string) => shell.calls.filter((call) => call.method === method);

    await expect(update(page)).toContainText('1.1.0');
    await expect(update(page).getByRole('listitem')).toHaveText(['Быстрее', 'Тише']);
    await button(page, 'Обновить позже').tap();
    await expect(update(page)).toBeHidden();

    // The user has to permit installations first. Returning without the permission must not open the phone's settings
    // again.
    let isAllowed = false;
    // The answer is a function that reads `isAllowed` when the app asks, so setting the variable
    // later is enough to grant the permission.
    shell.answer('AppUpdate', 'canInstall', () => ({ granted: isAllowed }));
    await shell.resume();
    await button(page, 'Обновить').tap();
    await expect(button(page, 'Разрешить и продолжить')).toBeVisible();
    await shell.resume();
    // The tap asked once, and the return asks a second time. Waiting for that second question
    // matters: counted earlier, `openInstallSettings` would be 1 even if the return were about to
    // open the settings again.
    await expect.poll(() => callsOf('canInstall').length).toBe(2);
    expect(callsOf('openInstallSettings')).toHaveLength(1);

    let finishDownload: (file: { path: string }) => void = () => {};
    // The download stays pending until the test calls `finishDownload`, so the progress can be
    // looked at in between. The empty function above only fills the variable until the app asks
    // for the download.
    shell.answer('AppUpdate', 'download', () => new Promise((resolve) => (finishDownload = resolve)));
    isAllowed = true;
    await shell.resume();
    // In units of 1,048,576 bytes, 13,107,200 is 12.5 and 52,428,800 is 50, and 12.5 of 50 makes
    // the 25% on the button.
    await shell.emit('AppUpdate', 'progress', { downloaded: 13_107_200, total: 52_428_800 });
    await expect(update(page)).toContainText('12,5 / 50,0 МБ');
    await expect(button(page, 'Загрузка… 25%')).toBeDisabled();

    finishDownload({ path: '/CACHE/chat.apk' });
    await expect(update(page)).toContainText('50,0 МБ · готово к установке');
    await expect.poll(() => callsOf('install')).toMatchObject([{ options: { path: '/CACHE/chat.apk' } }]);
    // The app still runs, so the user has cancelled the installer.
    await shell.resume();
    await expect(button(page, 'Обновить')).toBeEnabled();
  });

  test('never covers a recording, and comes back after it', async ({ openShellAs, service }) => {
    await service.put('releases', 'android', release(service.url));
    const { page, shell } = await openShellAs('anna', { prepare: letUpdate });
    await button(page, 'Обновить позже').tap();
    await openChat(page, 'Лев Ольшанский');
    await button(page, 'Записать голос').tap();
    await expect(button(page, 'Отменить запись')).toBeVisible();
    await shell.resume();
    await page.waitForTimeout(1500); // Long enough for a check.
    await expect(update(page)).toBeHidden();
    await button(page, 'Отменить запись').tap();
    await shell.resume();
    await expect(update(page)).toBeVisible();
  });

  test('can be postponed above the lock, which stays closed', async ({ openShellAs, service }) => {
    const { page } = await openShellAs('anna', { prepare: letUpdate });
    await expect(chats(page)).toBeVisible();
    await page.evaluate(() => localStorage.setItem('chat-lock-enabled', '1'));
    // The release is put only after the first start, so no update covers the chats while the lock
    // is being switched on. The lock and the update then meet at the reload.
    await service.put('releases', 'android', release(service.url));
    await page.reload();
    const lock = page.getByRole('dialog', { name: 'Приложение заблокировано' });
    await expect(lock).toBeVisible();
    await button(page, 'Обновить позже').tap();
    await expect(update(page)).toBeHidden();
    // With `trial`, Playwright checks that the button could be pressed but does not press it: the
    // lock is still there, and nothing of the update lies over it.
    await lock.getByRole('button', { name: 'Забыли код?' }).click({ trial: true });
  });

  test('comes only from the service, and is installed only with a valid signature', async ({
    openShellAs,
    service,
  }) => {
    await service.put('releases', 'android', release('https://elsewhere.example', { mandatory: true }));
    const { page, shell } = await openShellAs('anna', { prepare: letUpdate });
    // The missing dialog means something only after the manifest has come: the app knows of the
    // release by then and has turned it down, although it is marked as mandatory.
    await page.waitForResponse('**/assets/apk/chat/manifest.json');
    await expect(chats(page)).toBeVisible();
    await expect(update(page)).toHaveCount(0);

    await service.put('releases', 'android', release(service.url, { mandatory: true }));
    shell.answer('AppUpdate', 'verify', () => ({ genuine: false }));
    await shell.resume();
    await button(page, 'Обновить').tap();
    await expect(update(page).getByRole('alert')).toHaveText('Загруженный файл не прошёл проверку подписи');
    expect(shell.calls.filter(({ method }) => method === 'install')).toEqual([]);

    // A required update cannot be postponed.
    await shell.pressBack();
    await page.keyboard.press('Escape');
    await expect(button(page, 'Повторить')).toBeVisible();
    await expect(button(page, /позже|Закрыть/)).toHaveCount(0);
  });
});

test('new users are asked only once where they have heard of the app', async ({ openAs, service }) => {
  const page = await openAs('nina');
  const next = button(page, 'Продолжить');
  const isAsked = () => page.waitForResponse('**/onboarding/open');
  const asked = isAsked();
  await button(page, 'Поиск').first().click();
  await page.keyboard.type('Ан');
  await asked;
  // The second half of the name is typed after the answer has come. If the question opened at once
  // and took the keys, the search would hold less than the full name.
  await page.keyboard.type('на');
  await expect(page.getByRole('textbox', { name: 'Поиск' })).toHaveValue('Анна');
  await page.keyboard.press('Escape');
  await expect(question(page)).toBeVisible();
  // On a busy machine, the question hears no keys in its first moment.
  await expect(async () => {
    await page.keyboard.press('Escape');
    await expect(question(page)).toBeHidden({ timeout: 500 });
  }).toPass();

  // Closing the question with Escape has not answered it, so it is due again after the reload.
  // This time the screen for a new message holds it back until Escape closes that.
  const askedAgain = isAsked();
  await page.reload();
  await button(page, 'Новое сообщение').click();
  await askedAgain;
  await page.waitForTimeout(1000); // Long enough for the question to load.
  await expect(question(page)).toHaveCount(0);
  await page.keyboard.press('Escape');
  await expect(question(page)).toBeVisible();
  await expect(next).toBeDisabled();
  await button(page, 'Другое').click();
  const detail = page.getByPlaceholder('Напишите, где вы нас нашли');
  await detail.fill('abc 12');
  await expect(next).toBeDisabled();
  // Seven letters thirty times make 210, of which the field keeps the first 120. Unlike `abc 12`,
  // this text lets the button be pressed.
  await detail.fill('соседка'.repeat(30));
  await expect(detail).toHaveValue('соседка'.repeat(30).slice(0, 120));

  await service.disturb({ path: '/onboarding/source', status: 500, message: 'Попробуйте позже' });
  await next.click();
  await expect(page.getByRole('alert')).toContainText('Попробуйте позже');
  await button(page, 'Пропустить').click();
  await expect(question(page)).toBeHidden();

  const answer = page.waitForResponse('**/onboarding/open');
  await page.reload();
  // Unlike Escape, the button to skip leaves an answer with the service, `skip`, and the question
  // stays away after this reload.
  expect(await (await answer).json()).toMatchObject({ source: 'skip' });
  await expect(question(page)).toHaveCount(0);
});
