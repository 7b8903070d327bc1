import type { Page } from '@playwright/test';
import { button, editor, openChat } from '../support/app-parts.ts';
import { expect, test } from '../support/fixtures.ts';
import type { ServiceControl } from '../support/service-control.ts';

const message = (page: Page, text: string) => page.getByRole('log').getByText(text, { exact: true });
const refusal = (page: Page) => page.getByText('Не удалось сохранить сообщение');

async function write(page: Page, text: string): Promise<void> {
  await editor(page).fill(text);
  await editor(page).press('Enter');
}

async function choose(page: Page, text: string, ...entries: string[]): Promise<void> {
  await message(page, text).click({ button: 'right' });
  for (const name of entries) await page.getByRole('menuitem', { name, exact: true }).click();
}

/** Writes a message and begins to edit it as soon as the service has it. */
async function beginEdit(page: Page, text: string): Promise<void> {
  await write(page, text);
  await expect(async () => {
    await editor(page).press('ArrowUp');
    await expect(editor(page)).toHaveValue(text, { timeout: 500 });
  }).toPass();
}

/** What the others read in the open chat. */
async function storedTexts(page: Page, service: ServiceControl): Promise<string[]> {
  const chatId = /\d+/.exec(new URL(page.url()).pathname)?.[0];
  const { messages } = await service.as('olga', `GET /chats/${chatId}/messages?limit=5`);
  return (messages as { body: string }[]).map(({ body }) => body);
}

test('a refused edit is told while the user writes on, and its text returns with the next edit', async ({
  openAs,
  service,
}) => {
  const page = await openAs('olshansky');
  await openChat(page, 'Ольга Лунина');
  await beginEdit(page, 'Встретимся в семь');
  await service.disturb({ method: 'PATCH', path: '/messages/', delayMs: 700, status: 403 });
  await write(page, 'Встретимся в восемь');
  await expect(message(page, 'Встретимся в восемь')).toBeVisible();
  await page.keyboard.type('До встречи', { delay: 80 });
  await page.keyboard.press('Enter');
  await expect(message(page, 'До встречи')).toBeVisible();
  await expect(refusal(page)).toBeVisible();
  await page.keyboard.type('И захвати ключи');
  await page.keyboard.press('Enter');
  await expect(refusal(page)).toBeVisible();
  await expect(message(page, 'Встретимся в семь')).toBeVisible();

  await choose(page, 'Встретимся в семь', 'Редактировать');
  await expect(editor(page)).toHaveValue('Встретимся в восемь');
  await page.keyboard.press('Enter');
  await expect(message(page, 'Встретимся в восемь')).toBeVisible();
  await expect(refusal(page)).toHaveCount(0);
  await page.reload();
  await expect(message(page, 'Встретимся в восемь')).toBeVisible();
});

test('only Escape and the cross throw a begun edit away', async ({ openAs }) => {
  const page = await openAs('olshansky');
  await openChat(page, 'Ольга Лунина');
  await write(page, 'Беру зонт');
  await beginEdit(page, 'Поезд в пять');
  await editor(page).fill('Поезд в шесть');
  const leaveBy: Record<string, () => Promise<void>> = {
    'an answer': () => choose(page, 'Беру зонт', 'Ответить'),
    'another edit': () => choose(page, 'Беру зонт', 'Редактировать'),
    'another chat': async () => {
      await openChat(page, 'Марина Снежина');
      await openChat(page, 'Ольга Лунина');
    },
  };
  for (const [way, leave] of Object.entries(leaveBy)) {
    await leave();
    await expect(editor(page), way).not.toHaveValue('Поезд в шесть');
    await choose(page, 'Поезд в пять', 'Редактировать');
    await expect(editor(page), way).toHaveValue('Поезд в шесть');
  }
  await choose(page, 'Беру зонт', 'Ещё действия', 'Выбрать сообщение');
  await expect(editor(page)).toHaveCount(0);
  await button(page, 'Отмена').click();
  await expect(editor(page)).toHaveValue('Поезд в шесть');
  await expect(editor(page)).toBeFocused();

  // The browser asks before it closes the page, and a new release waits.
  const mayClose = () => page.evaluate(() => dispatchEvent(new Event('beforeunload', { cancelable: true })));
  expect(await mayClose()).toBe(false);
  await button(page, 'Отменить редактирование').click();
  await expect.poll(mayClose).toBe(true);
  await choose(page, 'Поезд в пять', 'Редактировать');
  await expect(editor(page)).toHaveValue('Поезд в пять');
});

test('an edit without a connection arrives like the messages written after it', async ({ openAs }) => {
  const [olga, lev] = await Promise.all([openAs('olga'), openAs('olshansky')]);
  await openChat(olga, 'Лев Ольшанский');
  await openChat(lev, 'Ольга Лунина');
  await beginEdit(lev, 'Встретимся в семь');
  await lev.context().setOffline(true);
  await write(lev, 'Встретимся в восемь');
  const others = ['Я уже в пути', 'Вагон третий', 'Связи нет'];
  for (const text of others) {
    await lev.keyboard.type(text);
    await lev.keyboard.press('Enter');
    await expect(message(lev, text)).toBeVisible();
  }
  await expect(lev.getByText('сохраняется…')).toBeVisible();
  await expect(message(lev, 'Встретимся в восемь')).toBeVisible();
  await lev.context().setOffline(false);
  for (const text of ['Встретимся в восемь', ...others]) await expect(message(olga, text)).toBeVisible();
  await expect(lev.getByText('сохраняется…')).toHaveCount(0);
  await expect(editor(lev)).toHaveValue('');
  await expect(refusal(lev)).toHaveCount(0);
});

test('an edit that is being saved does not return to the field, and nobody hears of one that was overtaken', async ({
  openAs,
  service,
}) => {
  const page = await openAs('olshansky');
  await openChat(page, 'Ольга Лунина');
  await beginEdit(page, 'Ключ под ковриком');
  await service.disturb({ method: 'PATCH', path: '/messages/', delayMs: 60_000, status: 403 });
  await write(page, 'Ключ у соседки');
  await choose(page, 'Ключ у соседки', 'Ещё действия', 'Выбрать сообщение');
  await button(page, 'Отмена').click();
  await expect(editor(page)).toHaveValue('');

  await page.keyboard.press('ArrowUp');
  await expect(editor(page)).toHaveValue('Ключ у соседки');
  await write(page, 'Ключ у соседки сверху');
  await service.letGo();
  await expect(page.getByText('изменено')).toBeVisible();
  await expect(message(page, 'Ключ у соседки сверху')).toBeVisible();
  expect(await refusal(page).count()).toBe(0);
});

test('while an edit is being saved, the user goes on with the draft, which no second or held Enter sends', async ({
  openAs,
  service,
}) => {
  const page = await openAs('olshansky');
  await openChat(page, 'Ольга Лунина');
  await beginEdit(page, 'Ключ под ковриком');
  await page.keyboard.press('Escape');
  await editor(page).fill('До');
  await choose(page, 'Ключ под ковриком', 'Редактировать');
  await editor(page).fill('Ключ у соседки');
  await service.disturb({ method: 'PATCH', path: '/messages/', delayMs: 60_000 });
  await editor(page).evaluate(async (field) => {
    const press = (repeat = false) =>
      field.dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', bubbles: true, cancelable: true, repeat }));
    press();
    await new Promise((resolve) => setTimeout(resolve, 100));
    press();
    await new Promise((resolve) => setTimeout(resolve, 500));
    press(true);
  });
  await expect(editor(page)).toHaveValue('До');
  await page.keyboard.type(' завтра');
  await page.keyboard.press('Enter');
  await expect(message(page, 'Ключ у соседки')).toBeVisible();
  await expect.poll(() => storedTexts(page, service)).toContain('До завтра');
  await expect(page.getByText('сохраняется…')).toBeVisible();
  await service.letGo();
  await expect(page.getByText('изменено')).toBeVisible();
});

test('what becomes of an edit whose message is deleted while it is being saved', async ({ openAs, service }) => {
  const page = await openAs('olshansky');
  await openChat(page, 'Ольга Лунина');
  const chatId = /\d+/.exec(new URL(page.url()).pathname)?.[0];
  const edit = async (text: string) => {
    await beginEdit(page, text);
    await service.disturb({ method: 'PATCH', path: '/messages/', delayMs: 60_000 });
    await write(page, `${text}, нет`);
    await expect(message(page, `${text}, нет`)).toBeVisible();
  };
  await edit('Сам удалю');
  await choose(page, 'Сам удалю, нет', 'Удалить');
  await page.getByRole('dialog').getByRole('button', { name: 'Удалить' }).click();
  await expect.poll(() => storedTexts(page, service)).not.toContain('Сам удалю');
  await expect(message(page, 'Сам удалю, нет')).toHaveCount(0);
  await service.letGo();

  await edit('Удалят другие');
  expect(await refusal(page).count()).toBe(0);
  const { messages } = await service.as('olshansky', `GET /chats/${chatId}/messages?limit=1`);
  const [last] = (messages as { id: number }[]).slice(-1);
  await service.as('olshansky', `DELETE /messages/${last?.id}?scope=all`);
  await expect(message(page, 'Удалят другие, нет')).toHaveCount(0);
  await service.letGo();
  await expect(refusal(page)).toBeVisible();
  await expect(editor(page)).toHaveValue('Удалят другие, нет');
});

test('who changes nothing in an edit leaves alone what another device has written since', async ({
  openAs,
  service,
}) => {
  const page = await openAs('olshansky');
  await openChat(page, 'Ольга Лунина');
  await beginEdit(page, 'Буду в семь');
  await page.keyboard.press('Escape');
  await editor(page).fill('До');
  await choose(page, 'Буду в семь', 'Редактировать');
  const chatId = /\d+/.exec(new URL(page.url()).pathname)?.[0];
  const { messages } = await service.as('olshansky', `GET /chats/${chatId}/messages?limit=1`);
  const [last] = (messages as { id: number }[]).slice(-1);
  await service.as('olshansky', `PATCH /messages/${last?.id}`, { body: 'Буду в восемь' });
  await expect(message(page, 'Буду в восемь')).toBeVisible();
  await page.keyboard.press('Enter');
  await page.keyboard.press('Enter');
  await expect(editor(page)).toHaveValue('До');
  await page.keyboard.type(' встречи');
  await page.keyboard.press('Enter');
  await expect.poll(() => storedTexts(page, service)).toContain('До встречи');
  expect(await storedTexts(page, service)).toContain('Буду в восемь');
});
