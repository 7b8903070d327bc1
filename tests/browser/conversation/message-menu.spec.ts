/*
 * Checks the message menu in a real browser against a chat set up through the service. The strings
 * in MENUS serve twice: as the exact text expected from readMenu, and, split up again, as the list
 * of items to click. Each click is followed by the EFFECTS entry of the same label. One page and
 * one own message serve a whole run through a menu, so an effect has to leave the chat ready for
 * the next right click. Two further tests cover a status that is still being saved and the
 * accessible name of the menu.
 */
import type { Locator, Page } from '@playwright/test';
import { button } from '../support/app-parts.ts';
import { expect, test } from '../support/fixtures.ts';
import type { ServiceControl } from '../support/service-control.ts';
import { composer, openGroup, rows } from './message-log.ts';

/**
 * The menu items for an own and for a received message in each kind of chat. The items after "…" are in the submenu.
 */
const MENUS = {
  dm: {
    own: 'Ответить, Редактировать, Закрепить, Копировать текст, Переслать … Выбрать сообщение, Копировать ссылку на сообщение, Сохранить как заметку, Добавить в важные, Кто посмотрел … Удалить',
    other:
      'Ответить, Закрепить, Копировать текст, Переслать … Выбрать сообщение, Копировать ссылку на сообщение, Сохранить как заметку, Добавить в важные … Удалить',
  },
  saved: {
    own: 'Ответить, Редактировать, Закрепить, Копировать текст, Переслать … Выбрать сообщение, Копировать ссылку на сообщение, Сохранить как заметку, Добавить в важные, Кто посмотрел … Удалить',
  },
  secret: {
    own: 'Ответить, Редактировать, Закрепить, Копировать текст, Переслать … Выбрать сообщение, Копировать ссылку на сообщение, Сохранить как заметку, Добавить в важные, Кто посмотрел … Удалить',
    other:
      'Ответить, Закрепить, Копировать текст, Переслать … Выбрать сообщение, Копировать ссылку на сообщение, Сохранить как заметку, Добавить в важные … Удалить',
  },
  group: {
    own: 'Ответить, Редактировать, Закрепить, Копировать текст, Переслать … Назначить статус, Выбрать сообщение, Копировать ссылку на сообщение, Сохранить как заметку, Кто посмотрел … Удалить',
    other:
      'Ответить, Закрепить, Копировать текст, Переслать … Назначить статус, Выбрать сообщение, Копировать ссылку на сообщение, Сохранить как заметку, Кто посмотрел … Удалить',
  },
  channel: {
    own: 'Ответить, Редактировать, Закрепить, Копировать текст, Переслать … Выбрать сообщение, Копировать ссылку на сообщение, Сохранить как заметку, Отправить в индексацию, Копировать ссылку на пост … Удалить',
  },
  bot: {
    own: 'Ответить, Редактировать, Закрепить, Копировать текст, Переслать … Выбрать сообщение, Копировать ссылку на сообщение, Сохранить как заметку, Добавить в важные … Удалить',
  },
} as const;

/**
 * A key added to MENUS gets its own test through the loop below, and createChat then needs a case
 * for it.
 */
type Kind = keyof typeof MENUS;

/**
 * What an effect gets to work with: the screen through page and row, and the server's view through
 * service and the two ids.
 */
interface Place {
  page: Page;
  row: Locator;
  service: ServiceControl;
  chatId: number;
  messageId: number;
}

const dialog = (page: Page) => page.getByRole('dialog');

/**
 * Waits until the dialog is gone, because the next step may look for a button or open another
 * dialog.
 */
const confirm = async (page: Page, answer: string) => {
  await dialog(page).getByRole('button', { name: answer }).click();
  await expect(dialog(page)).toHaveCount(0);
};

/**
 * Asks the server instead of the screen, so a mark that was only drawn does not count.
 */
const isImportant = async ({ service, chatId, messageId }: Place) => {
  const { messages } = await service.as('anna', `GET /chats/${chatId}/important`);
  return (messages as { id: number }[]).some(({ id }) => id === messageId);
};

/** Checks the effect of each item and undoes it. */
const EFFECTS: Record<string, (place: Place, kind: Kind) => Promise<void>> = {
  // The click waits for the cancel button, so it proves that the reply has begun and ends it in
  // one step. Редактировать works the same way.
  Ответить: ({ page }) => button(page, 'Отменить ответ').click(),
  Редактировать: ({ page }) => button(page, 'Отменить редактирование').click(),
  Закрепить: async ({ page }) => {
    // Pinning and unpinning each ask first. The message is unpinned outside the menu, with a
    // button that is there once the pin is set.
    await confirm(page, 'Закрепить');
    await button(page, 'Открепить').click();
    await confirm(page, 'Открепить');
    await expect(page.getByText('Закреплённое')).toHaveCount(0);
  },
  'Копировать текст': ({ page }) => expect(page.getByText('Скопировано')).toBeVisible(),
  Переслать: ({ page }) => button(page, 'Закрыть').click(),
  'Кто посмотрел': ({ page }) => button(page, 'Закрыть').click(),
  'Назначить статус': async ({ page, row }) => {
    // Needs a status with this title in the chat, which createChat makes for groups. The status
    // stays on the message for the items that follow.
    await dialog(page).getByRole('button', { name: 'Готово' }).click();
    await expect(row.getByText('Готово')).toBeVisible();
    await expect(dialog(page)).toHaveCount(0);
  },
  'Выбрать сообщение': async ({ page }) => {
    await expect(page.getByRole('heading', { name: 'Выбрано: 1' })).toBeVisible();
    await page.getByRole('button', { name: 'Отмена' }).click();
    // The composer has to be back before the next item, as proof that selecting has ended.
    await expect(composer(page)).toBeVisible();
  },
  'Копировать ссылку на сообщение': ({ page }) => expect(page.getByText('Ссылка скопирована')).toBeVisible(),
  'Копировать ссылку на пост': ({ page }) => expect(page.getByText('Ссылка на пост скопирована')).toBeVisible(),
  'Сохранить как заметку': async ({ page }) => {
    await dialog(page).getByRole('button', { name: 'Сохранить' }).click();
    await expect(dialog(page)).toHaveCount(0);
  },
  'Отправить в индексацию': ({ page }) => expect(page.getByText('Пост принят')).toBeVisible(),
  'Добавить в важные': async (place, kind) => {
    // Only these two kinds ask before marking. In a secret or bot chat the click marks at once,
    // and confirm would wait for a dialog in vain.
    if (kind === 'dm' || kind === 'saved') await confirm(place.page, 'Сделать важным');
    await expect.poll(() => isImportant(place)).toBe(true);
  },
  // Cannot be undone, so it has to be the last label of each own menu in MENUS.
  Удалить: async ({ page, row, service, chatId, messageId }) => {
    await confirm(page, 'Удалить');
    await expect(row).toHaveCount(0);
    const present = async () => {
      const { messages } = await service.as('anna', `GET /chats/${chatId}/messages`);
      return (messages as { id: number }[]).some(({ id }) => id === messageId);
    };
    // The row leaving the screen does not prove that the server has dropped the message, so the
    // server is polled as well.
    await expect.poll(present).toBe(false);
  },
};

for (const kind of Object.keys(MENUS) as Kind[]) {
  test(`each item of the message menu has its effect: ${kind}`, async ({ openAs, service }) => {
    const chatId = await createChat(service, kind);
    const write = async (login: string, body: string) => {
      const { message } = await service.as(login, `POST /chats/${chatId}/messages`, { body });
      return (message as { id: number }).id;
    };
    // The wider type lets other be read for each kind, though saved, channel and bot have none.
    const menus: { own: string; other?: string } = MENUS[kind];
    // Both messages are written before the page opens, so they belong to the chat as it is first
    // loaded.
    if (menus.other) await write('igor', 'Чужое слово');
    const messageId = await write('anna', 'Своё слово');
    const page = await openAs('anna', { path: `/m/${chatId}` });
    const item = (name: string) => page.getByRole('menuitem', { name, exact: true });

    if (menus.other) expect(await readMenu(page, rows(page).filter({ hasText: 'Чужое слово' }))).toBe(menus.other);
    const row = rows(page).filter({ hasText: 'Своё слово' });
    expect(await readMenu(page, row)).toBe(menus.own);
    // For bot this gives five labels, four from the submenu and one last, so the loop below makes
    // ten rounds.
    const [top = '', advanced = '', last = ''] = menus.own.split(' … ');
    for (const label of [top, advanced, last].flatMap((part) => part.split(', '))) {
      // Each round opens the menu afresh, since choosing an item ends the previous one.
      await row.click({ button: 'right' });
      if (advanced.includes(label)) await item('Ещё действия').click();
      await item(label).click();
      // A new label needs an entry in EFFECTS under exactly the same text; without one the
      // optional call is skipped.
      await EFFECTS[label]?.({ page, row, service, chatId, messageId }, kind);
    }
  });
}

/** The menu items in their order. */
async function readMenu(page: Page, row: Locator): Promise<string> {
  const menu = page.getByRole('menu');
  const labels = async () => {
    // allInnerTexts reads what is there at that moment and does not wait. The filter keeps texts
    // with at least one letter and drops the submenu's way back.
    const texts = await menu.getByRole('menuitem').allInnerTexts();
    // Smileys are text until their pictures come.
    return texts.map((text) => text.trim()).filter((text) => /\p{L}/u.test(text) && text !== 'Назад');
  };
  await row.click({ button: 'right' });
  const top = await labels();
  await menu.getByRole('menuitem', { name: 'Ещё действия' }).click();
  // Without this wait, the labels of the first level could be read a second time.
  await menu.getByRole('menuitem', { name: 'Назад' }).waitFor();
  const advanced = await labels();
  await page.keyboard.press('Escape');
  await page.keyboard.press('Escape');
  await expect(menu).toHaveCount(0);
  // The submenu's items take the place of the entry that opens it: "Переслать, Ещё действия,
  // Удалить" becomes "Переслать … Выбрать сообщение, … … Удалить". The commas in the pattern
  // require an item on either side of that entry.
  return top.join(', ').replace(', Ещё действия, ', ` … ${advanced.join(', ')} … `);
}

/** Creates a chat in which Анна may do everything. Игорь is the second member where one is needed. */
async function createChat(service: ServiceControl, kind: Kind): Promise<number> {
  const { data } = await service.as('igor', 'GET /me');
  const userId = (data as { user: { id: number } }).user.id;
  const create = async (call: string, body: object = {}) => {
    const { chat } = await service.as('anna', call, body);
    return (chat as { id: number }).id;
  };
  switch (kind) {
    case 'dm':
      return create('POST /chats/private', { userId });
    case 'saved':
      return create('POST /chats/saved');
    case 'secret':
      return create('POST /secret-chats', { userId });
    case 'channel':
      // The time in the login keeps it from clashing with a channel of an earlier run.
      return create('POST /chats/channel', { title: 'Меню', login: `menu${Date.now()}` });
    case 'group': {
      const id = await create('POST /chats/group', { title: 'Меню', memberIds: [userId] });
      // A new group gets its status here, because the effect of Назначить статус presses a button
      // with this title.
      await service.as('anna', `POST /chats/${id}/statuses`, { title: 'Готово', color: '#00A500' });
      return id;
    }
    case 'bot':
      return create('POST /bots/elektrichki/join');
  }
}

test('a status that is being saved cannot be pressed again, even after its dialog was closed', async ({
  openAs,
  service,
}) => {
  const chatId = await openGroup(service, ['anna', 'igor']);
  await service.as('anna', `POST /chats/${chatId}/statuses`, { title: 'Готово', color: '#00A500' });
  await service.as('igor', `POST /chats/${chatId}/messages`, { body: 'Забор покрашен' });
  const page = await openAs('anna', { path: `/m/${chatId}` });
  // A locator is looked up anew at each use, so this one also finds the button in the dialog
  // opened the second time.
  const status = dialog(page).getByRole('button', { name: 'Готово' });
  const openStatuses = async () => {
    await rows(page).last().click({ button: 'right' });
    await page.getByRole('menuitem', { name: 'Ещё действия' }).click();
    await page.getByRole('menuitem', { name: 'Назначить статус' }).click();
    await expect(status).toBeVisible();
  };
  await openStatuses();
  // Set after the status was created and before it is pressed, so that the delay meets the saving
  // itself.
  await service.disturb({ method: 'POST', path: '/statuses/', delayMs: 3000 });
  await status.click();
  await page.keyboard.press('Escape');
  await expect(status).toHaveCount(0);
  await openStatuses();
  // isDisabled looks once and does not retry, so the steps since the click have to fit into the
  // 3000 ms.
  expect(await status.isDisabled()).toBe(true);
  await expect(status).toBeEnabled();
  // The status was pressed only once, so this shows that the first click went through although its
  // dialog was closed.
  await expect(status).toHaveAttribute('aria-pressed', 'true');
});

test('the name of a message menu tells no spoiler', async ({ openAs, service }) => {
  const chatId = await openGroup(service, ['anna', 'igor']);
  await service.as('igor', `POST /chats/${chatId}/messages`, { body: 'В третьей песне поёт ||Земфира||' });
  const page = await openAs('anna', { path: `/m/${chatId}` });
  await rows(page).last().click({ button: 'right' });
  // The end anchor matters: the name has to stop at "…", where the text between the bars stood.
  // The leading comma requires the message text to follow some other part of the name.
  await expect(page.getByRole('menu')).toHaveAccessibleName(/, В третьей песне поёт …$/);
});
