/*
 * These tests cover two parts of the settings: who may see a user's data, and the folders of the
 * chat list. Both open their section by a window event and then check the effect elsewhere, on
 * another user's open page or in the tabs of the chat list. The privacy test compares the
 * service's answers before and after the change and puts the old choices back. The folder test is
 * one long chain, in which each step starts from the order that the previous one left.
 */
import type { Page } from '@playwright/test';
import { expect, test } from '../support/fixtures.ts';

/**
 * Looks in the main region alone, so the same words in the list of sections cannot pass for the
 * open section.
 */
const section = (page: Page, name: string) => page.getByRole('main').getByRole('heading', { name });

/** Chooses who may see or do something. */
async function choose(page: Page, field: string, audience: string): Promise<void> {
  // The row and the dialog it opens share their name. The dialog must be gone before this returns,
  // or the next call would press a row that is still covered.
  await page.getByRole('button', { name: field }).click();
  const picker = page.getByRole('dialog', { name: field });
  await picker.getByRole('button', { name: audience, exact: true }).click();
  await picker.getByRole('button', { name: 'Сохранить' }).click();
  await expect(picker).toBeHidden();
}

test('data that is set to nobody is hidden from others everywhere, even where it is already on screen', async ({
  openAs,
  service,
}) => {
  const { data } = await service.as('vera', 'GET /me');
  // The present choices are kept so that the end of the test can restore them.
  const { user: vera, privacy } = data as { user: { id: number; phone: string }; privacy: object };
  const { id, phone } = vera;
  const seenByGleb = async () => {
    const { user } = await service.as('gleb', `GET /users/${id}`);
    return user as Record<string, unknown>;
  };
  // Both values are visible at first. Without this, their absence later would prove nothing.
  expect(await seenByGleb()).toMatchObject({ phone, avatar: expect.any(String) });
  // The chat and its first message are made while writing is still allowed.
  const { chat } = await service.as('gleb', 'POST /chats/private', { userId: id });
  const { id: chatId } = chat as { id: number };
  await service.as('gleb', `POST /chats/${chatId}/messages`, { body: 'Это ваш канал?' });

  // The second page opens in the chat before anything is hidden, so its header already holds the
  // picture and the online status that have to disappear.
  const [page, gleb] = await Promise.all([openAs('vera'), openAs('gleb', { path: `/m/${chatId}` })]);
  const header = gleb.locator('.main-pane header');
  await expect(header.getByText('в сети')).toBeVisible();
  await expect(header.locator('img')).toBeVisible();
  await page.evaluate(() =>
    window.dispatchEvent(new CustomEvent('chat-open-section', { detail: { section: 'privacy' } })),
  );
  await expect(section(page, 'Конфиденциальность')).toBeVisible();
  await choose(page, 'Номер телефона', 'Никто');
  await choose(page, 'Фото профиля', 'Никто');
  await choose(page, 'Был в сети', 'Никто');
  await choose(page, 'Кто может писать', 'Никто');
  await expect(page.getByRole('button', { name: 'Номер телефона' })).toContainText('Никто');

  const seen = await seenByGleb();
  expect(seen.phone).toBeUndefined();
  expect(seen.avatar).toBeUndefined();
  // This page was neither reloaded nor touched, so the change has to reach it while it is open.
  await expect(header.getByText('был(а) недавно')).toBeVisible();
  await expect(header.locator('img')).toHaveCount(0);
  // Here a failure is the expected result: the call must be refused, although the chat exists and
  // was written to before.
  await expect(service.as('gleb', `POST /chats/${chatId}/messages`, { body: 'Есть минутка?' })).rejects.toThrow();
  await service.as('vera', 'PUT /privacy', privacy);
});

/** A name that is wider than the list of folders. */
const STUDIES = 'Учёба, вечерние курсы и всё, что к ним ещё надо прочитать';

test('folders can be created, renamed, sorted and hidden, and the chat list follows', async ({ openAs }) => {
  const page = await openAs('pavel');
  // The event below is not kept for later listeners, so the app has to be running first.
  await expect(page.getByRole('navigation')).toBeVisible();
  await page.evaluate(() =>
    window.dispatchEvent(new CustomEvent('chat-open-section', { detail: { section: 'folders' } })),
  );
  const field = page.getByRole('textbox', { name: 'Новая папка' });
  for (const name of ['Работа', 'Дача', STUDIES]) {
    // The spaces have to be trimmed. The comparison of texts below ignores outer spaces, but the
    // button names with «Дача» in quotation marks match no name that kept them.
    await field.fill(` ${name} `);
    await field.press('Enter');
    // The field empties once the name is taken, and the next name must not be typed before that.
    await expect(field).toHaveValue('');
  }
  const folders = page.getByRole('listitem').locator('b');
  await expect(folders).toHaveText(['Работа', 'Дача', STUDIES]);
  await page.setViewportSize({ width: 360, height: 800 });
  // On a narrow screen the long name must not push the buttons of the rows out of sight.
  await expect(page.getByRole('button', { name: 'Удалить «Дача»' })).toBeInViewport();
  await page.setViewportSize({ width: 1280, height: 800 });

  await page.getByRole('button', { name: 'Переименовать «Дача»' }).click();
  await page.getByRole('textbox', { name: 'Название папки' }).fill('Сад');
  await page.keyboard.press('Enter');
  await expect(folders).toHaveText(['Работа', 'Сад', STUDIES]);

  const last = page.getByRole('button', { name: `Переместить «${STUDIES}»` });
  // The row is dragged step by step: press on its handle, move to the first row's handle, release.
  // Order 1, 2, 3 becomes 3, 1, 2, so the others keep their order.
  await last.hover();
  await page.mouse.down();
  await page.getByRole('button', { name: 'Переместить «Работа»' }).hover();
  await page.mouse.up();
  await expect(folders).toHaveText([STUDIES, 'Работа', 'Сад']);
  // The same handle works by keyboard, and one press moves the folder up by one place.
  await page.getByRole('button', { name: 'Переместить «Сад»' }).press('ArrowUp');
  await expect(folders).toHaveText([STUDIES, 'Сад', 'Работа']);

  await page.getByRole('button', { name: 'Скрыть «Работа»' }).click();
  await page.getByRole('button', { name: `Удалить «${STUDIES}»` }).click();
  await page.getByRole('button', { name: 'Продолжить' }).click();
  // The deleted folder is gone, but the hidden one stays in this list. It is missing from the tabs
  // below, which is the difference between the two.
  await expect(folders).toHaveText(['Сад', 'Работа']);
  await page.getByRole('button', { name: 'Показать «Каналы»' }).click();

  await page.goto('/m');
  const tabs = page.getByRole('tablist', { name: 'Папки' }).getByRole('tab');
  // The patterns are bound to the start alone, so text after the name does no harm. 'Каналы' is
  // there because it was switched on just before.
  await expect(tabs).toHaveText([/^Все/, /^Системные/, /^Каналы/, /^Сад/]);
});
