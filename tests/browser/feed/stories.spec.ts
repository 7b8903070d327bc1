/** Stories, which last one day. */

import type { Page } from '@playwright/test';
import { expect, test } from '../support/fixtures.ts';

const PHOTO = 'service/demo/files/photos/heron.webp';
const FILM = 'service/demo/files/videos/sea.webm';

const viewer = (page: Page) => page.getByRole('dialog', { name: 'История' });
/**
 * The name is matched in part, so "Вы" finds "Истории: Вы, 2" whatever the number is, while "Вы,
 * 2" also checks the number.
 */
const ring = (page: Page, name: string) => page.getByRole('button', { name: `Истории: ${name}` });

/**
 * Returns the locator of the composer without waiting for it; the first action on it does the
 * waiting.
 */
async function writeStory(page: Page) {
  await page.getByRole('button', { name: 'Меню', description: 'Ещё' }).click();
  await page.getByText('Создать историю').click();
  return page.getByRole('dialog', { name: 'Новая история' });
}

test('a friend sees a new story, it then counts as seen, and its author can delete it', async ({ openAs, service }) => {
  const igor = await openAs('igor');
  const composer = await writeStory(igor);
  await composer.getByLabel('Подпись').fill('Привёз доски');
  await composer.getByLabel('Файлы').setInputFiles([PHOTO, FILM]);
  // The first attempt to publish fails. The composer has to stay open with its text and both
  // files, because the second press sends them without filling in anything again.
  await service.disturb({ path: '^/stories$', method: 'POST', status: 503 });
  await composer.getByRole('button', { name: 'Опубликовать 2' }).click();
  await expect(composer.getByRole('alert')).toBeVisible();
  await composer.getByRole('button', { name: 'Опубликовать 2' }).click();
  await expect(composer).toHaveCount(0);
  // Two files have become two stories, and the ring of the author counts both.
  await expect(ring(igor, 'Вы, 2')).toBeVisible();

  const lev = await openAs('olshansky');
  await ring(lev, 'Игорь Ладогин, 2').click();
  await expect(viewer(lev).getByRole('img', { name: 'Привёз доски' })).toBeVisible();
  await expect(viewer(lev).getByLabel('1 из 2')).toBeVisible();
  // Closed during the first story, so after the reload the viewer has to begin at the second. The
  // ring goes on saying 2, as its number covers seen stories too.
  await lev.keyboard.press('Escape');
  await expect(viewer(lev)).toHaveCount(0);
  await lev.reload();
  await ring(lev, 'Игорь Ладогин, 2').click();
  await expect(viewer(lev).getByLabel('2 из 2')).toBeVisible();
  const film = viewer(lev).locator('video');
  // A visible video element could still stand at its start; a time above zero shows that the film
  // plays.
  await expect.poll(() => film.evaluate((video: HTMLVideoElement) => video.currentTime)).toBeGreaterThan(0);
  // Otherwise the viewer would continue with the stories of others and mark them as seen.
  await lev.keyboard.press('Escape');

  // Playwright dismisses browser dialogs when nobody listens, and then the deletion would not be
  // confirmed.
  igor.on('dialog', (dialog) => void dialog.accept());
  // The viewer closes after a deletion, so each round opens it again. After the first round one
  // ring labelled "Вы, 1" is expected, after the second none.
  for (const left of [1, 0]) {
    await ring(igor, 'Вы').click();
    await viewer(igor).getByRole('button', { name: 'Удалить историю' }).click();
    await expect(viewer(igor)).toHaveCount(0);
    await expect(ring(igor, `Вы, ${left}`)).toHaveCount(left);
  }
});

test('a story waits while an alert covers it', async ({ openAs, service }) => {
  const page = await openAs('anna');
  await ring(page, 'Лев Ольшанский').click();
  // Roles are normally searched among what is exposed to assistive technology. The button has to
  // be found even if the alert hides what lies under it.
  const pause = viewer(page).getByRole('button', { name: 'Пауза', includeHidden: true });
  // The story must be running at first, so that the later pause can be put down to the alert.
  await expect(pause).toHaveAttribute('aria-pressed', 'false');
  await service.raiseAlert('anna', { title: 'Газ', content: 'Откройте окна' });
  await expect(page.getByRole('alertdialog')).toBeVisible();
  await expect(pause).toHaveAttribute('aria-pressed', 'true');
});

test('a story that is deleted slowly does not close the next ones', async ({ openAs, service }) => {
  const items = [{ kind: 'text', caption: 'Продано', mediaUrl: null }];
  await service.as('igor', 'POST /stories', { items, audience: 'friends' });
  const page = await openAs('igor');
  page.on('dialog', (dialog) => void dialog.accept());
  // A minute is longer than the steps below need, so the deletion stays open until letGo releases
  // it.
  await service.disturb({ method: 'DELETE', path: '^/stories', delayMs: 60_000 });
  await ring(page, 'Вы').click();
  await viewer(page).getByRole('button', { name: 'Удалить историю' }).click();
  await page.keyboard.press('Escape');
  await ring(page, 'Лев Ольшанский').click();
  // A running story would go on by itself, and the viewer could then close for a reason other than
  // the late deletion.
  await viewer(page).getByRole('button', { name: 'Пауза' }).press('Enter');
  const isAnswered = page.waitForResponse((reply) => reply.request().method() === 'DELETE');
  await service.letGo();
  await isAnswered;
  // That something does not happen cannot be awaited, so the page gets half a second to act on the
  // reply before the viewer is checked.
  await page.waitForTimeout(500);
  await expect(viewer(page)).toBeVisible();
});

test('a finger pauses, changes and closes stories without touching the chats below', async ({ openAs }) => {
  const page = await openAs('olshansky', { phone: true });
  await ring(page, 'Даша Мирная').tap();
  await expect(viewer(page).getByLabel('2 из 3')).toBeVisible();
  const next = viewer(page).getByRole('button', { name: 'Следующая история' });
  await next.tap();
  await expect(viewer(page).getByLabel('3 из 3')).toBeVisible();

  // A tap presses and lifts in one go. Holding and dragging need single touch events, which are
  // sent here through the DevTools protocol of Chromium.
  const finger = await page.context().newCDPSession(page);
  // At touchEnd no finger is left, so the list of points is empty and y has no effect.
  const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', y: number) =>
    finger.send('Input.dispatchTouchEvent', { type, touchPoints: type === 'touchEnd' ? [] : [{ x: 300, y }] });
  // Reads the bar of the third story, the last of three, as text. Two equal readings mean that the
  // story stands still.
  const progress = () =>
    viewer(page)
      .getByLabel('3 из 3')
      .locator('i')
      .last()
      .evaluate((bar) => bar.style.getPropertyValue('--progress'));

  await touch('touchStart', 400);
  // The finger rests for 400 ms before the first reading, so that the pause has set in; 300 ms
  // later the value must be the same.
  await page.waitForTimeout(400);
  const held = await progress();
  await page.waitForTimeout(300);
  expect(await progress()).toBe(held);
  await touch('touchEnd', 400);
  // Lifting the finger after a hold must not count as a tap that moves on. The story stays and its
  // bar runs again.
  await expect(viewer(page).getByLabel('3 из 3')).toBeVisible();
  await expect.poll(progress).not.toBe(held);

  // The finger goes down by 160 pixels, from 300 to 460, with one stop between, and this closes
  // the viewer. The heading of the chats shows that no chat was opened underneath.
  await touch('touchStart', 300);
  await touch('touchMove', 380);
  await touch('touchMove', 460);
  await touch('touchEnd', 460);
  await expect(viewer(page)).toHaveCount(0);
  await expect(page.getByRole('heading', { name: 'Чаты' })).toBeVisible();
});

test('stories continue after a missing video, keep the focus, count as seen in every tab, and work offline', async ({
  openAs,
  service,
}) => {
  const page = await openAs('olshansky');
  // A page of the same context shares the storage and the sign-in of the first one, as a second
  // tab does.
  const otherTab = await page.context().newPage();
  await otherTab.goto('/m');
  // Goes from the button up to its parent, and finds the marks of unseen stories there by a part
  // of their class name.
  const unseen = ring(otherTab, 'Тимур Рахманов').locator('xpath=..').locator('[class*=newPart]');
  await expect(unseen).toHaveCount(1);

  await page.bringToFront();
  await page.route(/sea\.webm/, (route) => route.abort());
  await ring(page, 'Анна Вересова').click();
  await viewer(page).getByRole('button', { name: 'Следующая история' }).click();
  await expect(viewer(page).getByLabel('2 из 2')).toBeVisible();
  // The focus is put on a button that belongs to the missing video and goes away with it. After
  // the next story has appeared, Tab must still lead to an element inside the viewer.
  await viewer(page).getByRole('button', { name: 'Загрузить ещё раз' }).focus();
  await expect(viewer(page).getByText('Репетиция в восемь')).toBeVisible({ timeout: 15_000 });
  await page.keyboard.press('Tab');
  await expect(viewer(page).locator(':focus')).toHaveCount(1);
  await page.keyboard.press('Escape');
  // The other tab was not reloaded, so it has learned from the first one that the story is seen.
  await expect(unseen).toHaveCount(0);

  // The service refuses the list repeatedly, so the ring and its seen state after the reload have
  // to come from what the browser has kept.
  await service.disturb({ path: '^/stories$', times: 20, status: 503 });
  await otherTab.reload();
  await expect(ring(otherTab, 'Тимур Рахманов')).toBeVisible();
  await expect(unseen).toHaveCount(0);
});

test('signing out asks before a story that is being published is lost', async ({ openAs, service }) => {
  const page = await openAs('vera');
  const composer = await writeStory(page);
  await composer.getByLabel('Подпись').fill('Закат');
  // Keeps the story in the state of being published while the composer is closed and the settings
  // are opened.
  await service.disturb({ method: 'POST', path: '^/stories$', delayMs: 60_000 });
  await composer.getByRole('button', { name: 'Опубликовать' }).click();
  // A correction would come too late, and be lost.
  await expect(composer.getByLabel('Подпись')).toBeDisabled();
  await composer.getByRole('button', { name: 'Закрыть' }).click();
  await page.getByRole('button', { name: 'Настройки', exact: true }).last().click();
  await page.getByRole('button', { name: /^Аккаунт/ }).click();

  const question = page.getByRole('dialog', { name: 'Подтвердите действие' });
  const signOut = page.getByRole('button', { name: 'Выйти' }).first();
  await signOut.click();
  await expect(question).toContainText('Неопубликованная история');
  // Escape declines the question, so the user stays signed in and can be asked again.
  await page.keyboard.press('Escape');
  await service.letGo();
  await expect(async () => {
    await signOut.click();
    await expect(question).toBeVisible();
    // The text is read while the question is open, and checked after it is closed. If the check
    // came before Escape, a failed attempt would leave the dialog over the button that the next
    // attempt has to press.
    const text = await question.textContent();
    await page.keyboard.press('Escape');
    expect(text).not.toContain('Неопубликованная история');
  }).toPass();
});
