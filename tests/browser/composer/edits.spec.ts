import type { Page } from '@playwright/test';
import { article, button, editor, openChat } from '../support/app-parts.ts';
import { expect, test as base } from '../support/fixtures.ts';

interface Stored {
  /** What others read in the chat. */
  texts: () => Promise<string[]>;
  /** Changes or deletes the newest message from another device of Lev's. */
  changeLast: (method: 'PATCH' | 'DELETE', body?: object) => Promise<void>;
  /** Olga deletes all messages. */
  clear: () => Promise<unknown>;
}

const test = base.extend<{ page: Page; stored: Stored }>({
  /** Lev's open chat with Olga. */
  page: async ({ openAs }, provide) => {
    const page = await openAs('olshansky');
    await openChat(page, 'Ольга Лунина');
    await provide(page);
  },
  /** The same chat on the service. */
  stored: async ({ page, service }, provide) => {
    const chatId = /\d+/.exec(new URL(page.url()).pathname)?.[0];
    const read = async () => {
      const { messages } = await service.as('olga', `GET /chats/${chatId}/messages?limit=5`);
      return messages as { id: number; body: string }[];
    };
    await provide({
      texts: async () => (await read()).map(({ body }) => body),
      changeLast: async (method, body) => {
        await service.as('olshansky', `${method} /messages/${(await read()).at(-1)?.id}?scope=all`, body);
      },
      clear: () => service.as('olga', `DELETE /chats/${chatId}/messages`),
    });
  },
});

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

test('a refused edit is told while the user writes on, and its text returns with the next edit', async ({
  page,
  service,
}) => {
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

test('only Escape and the cross throw a begun edit away', async ({ page }) => {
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

test('an answer that was begun before an edit remains one', async ({ page }) => {
  await write(page, 'Жду на вокзале');
  await write(page, 'Беру зонт');
  await choose(page, 'Жду на вокзале', 'Ответить');
  await editor(page).fill('Уже еду');
  await choose(page, 'Беру зонт', 'Редактировать');
  await expect(button(page, 'Отменить ответ')).toHaveCount(0);
  await write(page, 'Беру два зонта');
  await expect(button(page, 'Отменить ответ')).toBeVisible();
  await expect(editor(page)).toHaveValue('Уже еду');
  await page.keyboard.type(', стой там');
  await page.keyboard.press('Enter');
  await expect(article(page, 'Уже еду, стой там')).toContainText('Жду на вокзале');
});

test('an edit without a connection arrives like the messages written after it', async ({ page: lev, openAs }) => {
  const olga = await openAs('olga');
  await openChat(olga, 'Лев Ольшанский');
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

test('an edit that the service cannot store yet outlasts its page', async ({ page, service, stored }) => {
  await beginEdit(page, 'Встретимся в семь');
  await service.disturb({ method: 'PATCH', path: '/messages/', status: 503, times: 99 });
  await write(page, 'Встретимся в восемь');
  await page.keyboard.press('ArrowUp');
  await write(page, 'Встретимся в девять');
  await page.reload();
  await expect(message(page, 'Встретимся в девять')).toBeVisible();
  await expect(page.getByText('сохраняется…')).toBeVisible();

  // Another page goes on with it when this one has ended and the user returns there.
  const other = await page.context().newPage();
  await other.goto(page.url());
  await expect(message(other, 'Встретимся в семь')).toBeVisible();
  await page.close();
  await other.evaluate(() => dispatchEvent(new Event('focus')));
  await expect(message(other, 'Встретимся в девять')).toBeVisible();
  expect(await stored.texts()).toContain('Встретимся в семь');
  await service.calm();
  await expect.poll(stored.texts).toContain('Встретимся в девять');
  await expect(other.getByText('сохраняется…')).toHaveCount(0);
  await other.reload();
  await expect(other.getByText('изменено')).toBeVisible();
});

test('an edit that has waited for the network replaces nothing that another device has written since', async ({
  page,
  stored,
}) => {
  await beginEdit(page, 'Встретимся в семь');
  await page.context().setOffline(true);
  await write(page, 'Встретимся в восемь');
  await stored.changeLast('PATCH', { body: 'Встретимся в шесть' });
  await page.context().setOffline(false);
  await expect(refusal(page)).toBeVisible();
  await expect(message(page, 'Встретимся в шесть')).toBeVisible();
  expect(await stored.texts()).toContain('Встретимся в шесть');

  await page.reload();
  await expect(page.getByText('правка не сохранена')).toBeVisible();
  await choose(page, 'Встретимся в шесть', 'Редактировать');
  await expect(editor(page)).toHaveValue('Встретимся в восемь');
  await page.keyboard.press('Enter');
  await expect.poll(stored.texts).toContain('Встретимся в восемь');
  await expect(page.getByText('правка не сохранена')).toHaveCount(0);
});

test('an edit that is being saved does not return to the field, and nobody hears of one that was overtaken', async ({
  page,
  service,
}) => {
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

test('whoever is asked whether to close the page, and stays, keeps the last of several edits', async ({
  page,
  service,
  stored,
}) => {
  await beginEdit(page, 'Встретимся в семь');
  await service.disturb({ method: 'PATCH', path: '/messages/', delayMs: 60_000 });
  await write(page, 'Встретимся в восемь');
  await page.keyboard.press('ArrowUp');
  await write(page, 'Встретимся в девять');
  await page.keyboard.press('ArrowUp');
  await page.keyboard.type('?');
  const [question] = await Promise.all([page.waitForEvent('dialog'), page.close({ runBeforeUnload: true })]);
  await question.dismiss();
  await page.waitForTimeout(500); // The later edit would overtake the one that the service still has to store.
  await service.letGo();
  await page.keyboard.press('Escape');
  await expect(page.getByText('изменено')).toBeVisible();
  await expect.poll(stored.texts).toContain('Встретимся в девять');
  await expect(message(page, 'Встретимся в девять')).toBeVisible();
});

test('while an edit is being saved, the user goes on with the draft, which no second or held Enter sends', async ({
  page,
  service,
  stored,
}) => {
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
  await expect.poll(stored.texts).toContain('До завтра');
  await expect(page.getByText('сохраняется…')).toBeVisible();
  await service.letGo();
  await expect(page.getByText('изменено')).toBeVisible();
});

test('what becomes of an edit whose message is deleted while it is being saved', async ({ page, service, stored }) => {
  const edit = async (text: string) => {
    await beginEdit(page, text);
    await service.disturb({ method: 'PATCH', path: '/messages/', delayMs: 60_000 });
    await write(page, `${text}, нет`);
    await expect(message(page, `${text}, нет`)).toBeVisible();
  };
  const deleteElsewhere = async (text: string) => {
    const pressAway = refusal(page).click(); // On a busy machine, it would be gone before a later look.
    await stored.changeLast('DELETE');
    await expect(message(page, text)).toHaveCount(0);
    await service.letGo();
    await pressAway;
  };
  await edit('Сам удалю');
  await choose(page, 'Сам удалю, нет', 'Удалить');
  await page.getByRole('dialog').getByRole('button', { name: 'Удалить' }).click();
  await expect.poll(stored.texts).not.toContain('Сам удалю');
  await expect(message(page, 'Сам удалю, нет')).toHaveCount(0);
  await service.letGo();

  await edit('Удалят другие');
  expect(await refusal(page).count()).toBe(0);
  await deleteElsewhere('Удалят другие, нет');
  await expect(editor(page)).toHaveValue('Удалят другие, нет');

  // Who is writing something else by now goes on with that.
  await edit('Встретимся в семь');
  await page.keyboard.type('До ');
  await deleteElsewhere('Встретимся в семь, нет');
  await page.keyboard.type('завтра');
  await page.keyboard.press('Enter');
  await expect.poll(stored.texts).toContain('До завтра');
  await page.getByRole('log').getByRole('button', { name: 'Повторить' }).click();
  await expect.poll(stored.texts).toContain('Встретимся в семь, нет');
});

test('the new text of a message stays in the field when somebody else clears the chat', async ({ page, stored }) => {
  await beginEdit(page, 'Беру зонт');
  await page.keyboard.type(' и плащ');
  await stored.clear();
  await expect(page.getByRole('article')).toHaveCount(0);
  await expect(editor(page)).toHaveValue('Беру зонт и плащ');
});

test('files that were added to a message wait in the field when somebody else deletes it', async ({ page, stored }) => {
  const tray = page.getByRole('list', { name: 'Вложения' });
  const addFile = async () => {
    await page.evaluate(() => {
      const dataTransfer = new DataTransfer();
      dataTransfer.items.add(new File(['1'], 'план.txt'));
      document.querySelector('.main-pane')?.dispatchEvent(new DragEvent('drop', { bubbles: true, dataTransfer }));
    });
    await expect(tray).toContainText('план');
  };

  // But they must not go out with another text.
  await write(page, 'Жду на вокзале');
  await beginEdit(page, 'Поезд в пять');
  await addFile();
  await choose(page, 'Жду на вокзале', 'Ответить');
  await editor(page).fill('Беру зонт');
  await stored.changeLast('DELETE');
  await expect(message(page, 'Поезд в пять')).toHaveCount(0);
  await expect(tray).toHaveCount(0);
  await editor(page).press('Enter');

  await beginEdit(page, 'Вот план');
  await addFile();
  await stored.changeLast('DELETE');
  await expect(button(page, 'Отменить редактирование')).toHaveCount(0);
  await expect(tray).toContainText('план');
});

test('who changes nothing in an edit leaves alone what another device has written since', async ({ page, stored }) => {
  await beginEdit(page, 'Буду в семь');
  await page.keyboard.press('Escape');
  await editor(page).fill('До');
  await choose(page, 'Буду в семь', 'Редактировать');
  await stored.changeLast('PATCH', { body: 'Буду в восемь' });
  await expect(message(page, 'Буду в восемь')).toBeVisible();
  await page.keyboard.press('Enter');
  await page.keyboard.press('Enter');
  await expect(editor(page)).toHaveValue('До');
  await page.keyboard.type(' встречи');
  await page.keyboard.press('Enter');
  await expect.poll(stored.texts).toContain('До встречи');
  expect(await stored.texts()).toContain('Буду в восемь');
});

test('who begins to change a message only after somebody else has corrected it keeps the correction', async ({
  page,
  stored,
}) => {
  await beginEdit(page, 'Сбор в семь');
  await stored.changeLast('PATCH', { body: 'Сбор в восемь' });
  await expect(editor(page)).toHaveValue('Сбор в восемь');
  await page.keyboard.type(' у ворот');
  // Now the user has seen and changed the text.
  await stored.changeLast('PATCH', { body: 'Сбор в девять' });
  await expect(message(page, 'Сбор в девять')).toBeVisible();
  await expect(editor(page)).toHaveValue('Сбор в восемь у ворот');
  await page.keyboard.press('Enter');
  await expect.poll(stored.texts).toContain('Сбор в восемь у ворот');
});

test('the list of names closes when the field shows an edited message', async ({ page, stored }) => {
  await write(page, 'Буду у мастерской');
  await page.keyboard.type('Спроси @o');
  const names = page.getByRole('listbox');
  await expect(names).toBeVisible();
  await choose(page, 'Буду у мастерской', 'Редактировать');
  await expect(names).toHaveCount(0);
  await page.keyboard.type(' в семь');
  await page.keyboard.press('Enter');
  await expect.poll(stored.texts).toContain('Буду у мастерской в семь');
});
