import type { Locator, Page } from '@playwright/test';
import { expect, test } from '../support/fixtures.ts';

const message = (page: Page, text: string): Locator => page.locator('[data-msg-id]').filter({ hasText: text });
const viewed = (page: Page) => page.getByRole('dialog').locator('[data-viewed]');

async function openArchive(page: Page): Promise<void> {
  await page.getByText('Снято и записано').click();
  await expect(message(page, 'дальнего кордона')).toBeVisible();
}

const widthOf = async (page: Page) => (await viewed(page).boundingBox())?.width ?? 0;

test('in the viewer, keys change the photo, the wheel zooms at the pointer, and a menu leads back to the message', async ({
  openAs,
}) => {
  const page = await openAs('olshansky');
  await openArchive(page);
  await message(page, 'марка с котом').getByRole('button', { name: 'Открыть фото' }).first().click();
  await expect(viewed(page)).toHaveAttribute('alt', 'Берег на закате.jpg');
  await page.keyboard.press('ArrowLeft');
  await expect(viewed(page)).toHaveAttribute('alt', 'Марка.png');
  await page.keyboard.press('ArrowRight');

  const width = await widthOf(page);
  await page.mouse.move(640, 300);
  await page.mouse.wheel(0, -100);
  await expect(page.getByText('122%')).toBeVisible();
  await expect.poll(async () => (await widthOf(page)) / width).toBeCloseTo(1.22, 2);

  await page.getByRole('button', { name: 'Дополнительные действия' }).click();
  await page.keyboard.press('Escape');
  await expect(page.getByRole('menu')).toHaveCount(0);
  await page.getByRole('button', { name: 'Дополнительные действия' }).click();
  await page.getByRole('menuitem', { name: 'Открыть в чате' }).click();
  await expect(page.getByRole('dialog')).toHaveCount(0);
  await expect(message(page, 'марка с котом')).toBeInViewport();
});

test('on a phone, gestures change, zoom and close pictures', async ({ openAs }) => {
  const page = await openAs('olshansky', { phone: true });
  await openArchive(page);
  const fingers = await page.context().newCDPSession(page);
  const touch = async (...steps: [number, number][][]) => {
    const points = steps.map((step) => step.map(([x, y], id) => ({ x, y, id })));
    for (const [index, touchPoints] of points.entries()) {
      await fingers.send('Input.dispatchTouchEvent', { type: index === 0 ? 'touchStart' : 'touchMove', touchPoints });
    }
    await fingers.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [] });
  };

  await message(page, 'марка с котом').getByRole('button', { name: 'Открыть фото' }).first().tap();
  await expect(viewed(page)).toHaveAttribute('alt', 'Берег на закате.jpg');
  await touch([[300, 400]], [[280, 400]], [[180, 405]]);
  await expect(viewed(page)).toHaveAttribute('alt', 'Сосны.jpg');
  const width = await widthOf(page);
  await touch(
    [
      [150, 400],
      [250, 400],
    ],
    [
      [100, 400],
      [300, 400],
    ],
  );
  await expect.poll(async () => (await widthOf(page)) / width).toBeCloseTo(2, 1);
  await page.keyboard.press('Escape');

  await message(page, '40 мегапикселей').getByRole('button', { name: 'Открыть фото' }).tap();
  await expect(viewed(page)).toBeVisible();
  await touch([[200, 300]], [[200, 350]], [[205, 450]]);
  await expect(page.getByRole('dialog')).toHaveCount(0);
});

test('a video stops the music and continues at its last position', async ({ openAs }) => {
  const page = await openAs('olshansky');
  await openArchive(page);
  const song = message(page, 'Музыка для мастерской');
  await song.getByRole('button', { name: 'Воспроизвести' }).last().click();
  const bar = page.getByRole('region', { name: 'Аудиоплеер' });
  await expect(bar).toContainText('Час на пристани.mp3');
  await expect(bar).toContainText('60:0');
  await bar.getByRole('slider').fill('500');
  await expect(bar).toContainText('30:0');
  await expect(bar.getByRole('button', { name: 'Пауза' })).toBeVisible();

  const film = message(page, 'Паром «Ласточка»').getByRole('button', { name: 'Открыть видео' });
  await film.click();
  const slider = page.getByRole('slider', { name: 'Позиция видео' });
  await expect(bar.getByRole('button', { name: 'Воспроизвести', includeHidden: true })).toBeAttached();
  const shown = await page.getByRole('dialog').locator('video').elementHandle();
  await page.keyboard.press('ArrowRight');
  expect(await shown?.evaluate((video) => video.isConnected)).toBe(true);
  await slider.fill('600');
  await expect.poll(async () => Number(await slider.inputValue())).toBeGreaterThan(620);
  await slider.press('ArrowRight');
  await page.keyboard.press('Escape');
  await film.click();
  await expect.poll(async () => Number(await slider.inputValue())).toBeGreaterThan(590);
});

test('a button of the player counts a press that slips, and a swipe over the film only seeks', async ({ openAs }) => {
  const page = await openAs('olshansky');
  await openArchive(page);
  await message(page, 'Паром «Ласточка»').getByRole('button', { name: 'Открыть видео' }).click();
  const film = page.getByRole('dialog').locator('video');
  const isPaused = () => film.evaluate((video: HTMLVideoElement) => video.paused);
  const drag = async (target: Locator, from: number, way: number) => {
    const { x, y } = (await target.boundingBox()) ?? { x: 0, y: 0 };
    await page.mouse.move(x + from, y + from);
    await page.mouse.down();
    await page.mouse.move(x + from + way, y + from, { steps: 3 });
    await page.mouse.up();
  };
  await film.click();
  await expect.poll(isPaused).toBe(true);
  await drag(film, 60, 200);
  await expect
    .poll(async () => Number(await page.getByRole('slider', { name: 'Позиция видео' }).inputValue()))
    .toBeGreaterThan(400);
  expect(await isPaused()).toBe(true);
  await drag(page.getByRole('dialog').getByRole('button', { name: 'Воспроизвести' }).first(), 20, 12);
  await expect.poll(isPaused).toBe(false);
});

test('a paused video stays paused when its file has to be loaded again, unless the user asks for that', async ({
  openAs,
}) => {
  const page = await openAs('olshansky');
  await openArchive(page);
  await message(page, 'Паром «Ласточка»').getByRole('button', { name: 'Открыть видео' }).click();
  const film = page.getByRole('dialog').locator('video');
  const isPaused = () => film.evaluate((video: HTMLVideoElement) => video.paused);
  await expect.poll(isPaused).toBe(false);
  await film.click();
  await expect.poll(isPaused).toBe(true);
  await film.dispatchEvent('error');
  await expect(film).toHaveAttribute('src', /_media_retry/);
  await page.waitForTimeout(500);
  expect(await isPaused()).toBe(true);

  await page.route(/\.mp4/, (route) => route.fulfill({ status: 404 }));
  await film.dispatchEvent('error');
  const again = page.getByRole('dialog').getByText('Загрузить ещё раз');
  await expect(again).toBeVisible();
  await page.unroute(/\.mp4/);
  await again.click();
  await expect.poll(isPaused).toBe(false);
});

test('a video that is loaded again after a failure does not interrupt what was started meanwhile', async ({
  openAs,
}) => {
  const page = await openAs('olshansky');
  await openArchive(page);
  await page.route(/\.mp4/, (route) => route.fulfill({ status: 404 }));
  await message(page, 'Паром «Ласточка»').getByRole('button', { name: 'Открыть видео' }).click();
  await expect(page.getByRole('dialog').getByText('Загрузить ещё раз')).toBeVisible();
  const song = message(page, 'Музыка для мастерской').locator('[data-plays]').last();
  await song.dispatchEvent('click');
  await expect(song).toHaveAttribute('aria-label', 'Пауза');
  await page.unroute(/\.mp4/);
  await page.evaluate(() => window.dispatchEvent(new Event('online')));
  const film = page.getByRole('dialog').locator('video');
  await expect.poll(() => film.evaluate((video: HTMLVideoElement) => video.readyState)).toBeGreaterThan(0);
  await page.waitForTimeout(500);
  expect(await film.evaluate((video: HTMLVideoElement) => video.paused)).toBe(true);
  await expect(song).toHaveAttribute('aria-label', 'Пауза');
});

test('a slow photo and a slow film show that they are loading', async ({ openAs }) => {
  const page = await openAs('olshansky');
  let letPhotoCome = () => {};
  const isWanted = new Promise<void>((resolve) => (letPhotoCome = resolve));
  await page.route(/\.jpg/, (route) => isWanted.then(() => route.continue()));
  await openArchive(page);
  const sign = (label: string) => page.getByRole('dialog').getByRole('status', { name: label });
  await message(page, 'марка с котом').getByRole('button', { name: 'Открыть фото' }).first().click();
  await expect(sign('Загрузка изображения')).toBeVisible();
  letPhotoCome();
  await expect(sign('Загрузка изображения')).toHaveCount(0);
  await page.keyboard.press('Escape');

  const line = await page.context().newCDPSession(page);
  const setSpeed = (downloadThroughput: number) =>
    line.send('Network.emulateNetworkConditions', {
      offline: false,
      latency: 0,
      uploadThroughput: -1,
      downloadThroughput,
    });
  await setSpeed(8000);
  await message(page, 'Паром «Ласточка»').getByRole('button', { name: 'Открыть видео' }).click();
  await expect(sign('Загрузка видео')).toBeVisible();
  await setSpeed(-1);
  await expect(sign('Загрузка видео')).toHaveCount(0);
});

for (const line of ['good', 'broken'])
  test(`the viewer shows a corrected caption, and closes when the photo is deleted, on a ${line} line`, async ({
    openAs,
    service,
  }) => {
    const page = await openAs('olshansky');
    await openArchive(page);
    const photos = message(page, 'марка с котом');
    const path = `/messages/${await photos.getAttribute('data-msg-id')}`;
    const change = async (call: string, body: object) => {
      await page.context().setOffline(line === 'broken');
      if (line === 'broken') await service.dropSockets('olshansky');
      await service.as('anna', call, body);
      await page.context().setOffline(false);
    };
    await photos.getByRole('button', { name: 'Открыть фото' }).first().click();
    await expect(page.getByRole('dialog')).toContainText('марка с котом');
    await change(`PATCH ${path}`, { body: 'Берег, сосны и марка с совой' });
    await expect(page.getByRole('dialog')).toContainText('марка с совой');
    await change(`DELETE ${path}?scope=all`, { scope: 'all' });
    await expect(page.getByRole('dialog')).toHaveCount(0);
  });

test('links in a caption lead out of the viewer', async ({ openAs, service }) => {
  const page = await openAs('olshansky');
  await openArchive(page);
  const photos = message(page, 'марка с котом');
  const path = `/messages/${await photos.getAttribute('data-msg-id')}`;
  const links = [new URL(page.url()).pathname, '/settings/chats'];
  const body = ['марка с котом', ...links.map((link) => service.url + link)].join(' ');
  await service.as('anna', `PATCH ${path}`, { body });
  for (const link of links) {
    await photos.getByRole('button', { name: 'Открыть фото' }).first().click();
    await page.getByRole('dialog').getByRole('link', { name: link }).click();
    await expect(page.getByRole('dialog')).toHaveCount(0);
  }
  await expect(page.getByRole('switch', { name: 'Большие эмодзи' })).toBeVisible();
});

test('a photo that its author deletes takes its menu along, and leaves the gallery', async ({ openAs, service }) => {
  const page = await openAs('olshansky');
  await openArchive(page);
  await page.getByRole('heading', { name: 'Снято и записано' }).click();
  const profile = page.getByRole('complementary', { name: /^Профиль/ });
  await profile.getByRole('button', { name: 'Медиа, файлы и ссылки' }).click();
  const photo = profile.getByRole('button', { name: /^Берег на закате/ });
  const more = page.getByRole('button', { name: 'Дополнительные действия' });
  const remove = page.getByRole('menuitem', { name: 'Удалить' });
  await photo.click();
  await more.click();
  await remove.click();
  const refusal = { method: 'DELETE', path: '^/messages', status: 500 };
  await service.disturb({ ...refusal, delayMs: 60_000 });
  await service.disturb({ ...refusal, times: 9 });
  await page.getByRole('button', { name: 'Удалить', exact: true }).click();
  await expect(photo).toHaveCount(0);
  await service.letGo();
  await expect(page.getByText('Сбой по заказу теста')).toBeVisible();
  await service.calm();
  // The service has kept it.
  await photo.click();
  await more.click();
  await expect(remove).toBeVisible();

  const messageId = await message(page, 'марка с котом').getAttribute('data-msg-id');
  await service.as('anna', `DELETE /messages/${messageId}?scope=all`);
  await expect(viewed(page)).not.toHaveAttribute('alt', 'Берег на закате.jpg');
  await expect(page.getByRole('menu')).toHaveCount(0);
  await page.keyboard.press('Escape');
  await expect(photo).toHaveCount(0);
});

for (const [chat, loss] of [
  ['Анна Вересова', ' Оно будет удалено у всех участников.'],
  ['Снято и записано', ''],
  ['Избранное', ''],
] as const) {
  test(`the viewer says who loses a photo that is deleted in the chat "${chat}"`, async ({ openAs }) => {
    const page = await openAs('olshansky');
    await page.locator('.list-pane').getByRole('group', { name: chat, exact: true }).click();
    await page.getByRole('log').getByRole('button', { name: 'Открыть фото' }).last().click();
    await page.getByRole('button', { name: 'Дополнительные действия' }).click();
    await page.getByRole('menuitem', { name: 'Удалить' }).click();
    await expect(page.getByText('Удалить это сообщение?')).toHaveText(`Удалить это сообщение?${loss}`);
  });
}

test('whoever forwards a photo from the viewer hears first what else goes out with it', async ({ openAs }) => {
  const page = await openAs('olshansky');
  await openArchive(page);
  const forward = async () => {
    await page.getByRole('button', { name: 'Дополнительные действия' }).click();
    await page.getByRole('menuitem', { name: 'Переслать' }).click();
  };
  const choice = page.getByRole('dialog', { name: 'Переслать сообщение' });
  await message(page, 'Волны двигаются').getByRole('button', { name: 'Открыть фото' }).click();
  await forward();
  await expect(choice).toBeVisible();
  await page.keyboard.press('Escape');

  await page.getByRole('heading', { name: 'Снято и записано' }).click();
  const profile = page.getByRole('complementary', { name: /^Профиль/ });
  await profile.getByRole('button', { name: 'Медиа, файлы и ссылки' }).click();
  await profile.getByRole('button', { name: /^Берег на закате/ }).click();
  await forward();
  await expect(page.getByText('другие вложения (2) и текст «Берег, сосны и марка с котом»')).toBeVisible();
  await page.getByRole('button', { name: 'Отмена' }).click();
  await expect(viewed(page)).toBeVisible();
  await forward();
  await page.getByRole('button', { name: 'Переслать', exact: true }).click();
  await expect(choice).toBeVisible();
});
