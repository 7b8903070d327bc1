import type { Page } from '@playwright/test';
import { openGroup } from '../conversation/message-log.ts';
import { button, editor, openChat, openSection } from '../support/app-parts.ts';
import { expect, test } from '../support/fixtures.ts';

/** Does what the translators of browsers do: puts other words in place of each text, and soon also of new ones. */
const translate = (page: Page) =>
  page.evaluate(() => {
    const replaceTexts = () => {
      const texts = document.createTreeWalker(document.body, NodeFilter.SHOW_TEXT);
      const found: Text[] = [];
      // The texts are collected before any is replaced, because a replaced node leaves the tree,
      // and the walker could not go on from there.
      while (texts.nextNode()) found.push(texts.currentNode as Text);
      for (const text of found) {
        // The observer below also hears of the replacements made here. Without skipping what
        // already lies in a `font`, each run would wrap its own result again and never come to
        // rest.
        if (!text.data.trim() || text.parentElement?.closest('font, script, style, textarea')) continue;
        const [outer, inner] = [document.createElement('font'), document.createElement('font')];
        inner.textContent = text.data.toUpperCase();
        outer.append(inner);
        // The text node that the app made leaves the page here. Code that kept hold of it and
        // wrote new words into it would change nothing visible.
        text.replaceWith(outer);
      }
    };
    replaceTexts();
    new MutationObserver(replaceTexts).observe(document.body, { childList: true, characterData: true, subtree: true });
  });

test('what changes on a translated page is shown, in the chats and in their list', async ({ openAs, service }) => {
  const chatId = await openGroup(service, ['elena', 'dasha']);
  const write = async (body: object) => {
    const { message } = await service.as('elena', `POST /chats/${chatId}/messages`, body);
    return (message as { id: number }).id;
  };
  const page = await openAs('dasha', { path: `/m/${chatId}` });
  await write({ body: 'Вода холодная' });
  const group = page.locator('.list-pane').getByRole('group', { name: /^Журнал/ });
  const messages = page.getByRole('log');
  await expect(messages).toContainText('Вода холодная');
  await translate(page);
  await expect(group).toContainText('ВОДА ХОЛОДНАЯ');

  const id = await write({ body: 'Уже тёплая 🌊 и чистая' });
  for (const place of [group, messages]) await expect(place).toContainText('И ЧИСТАЯ');
  await service.as('elena', `PATCH /messages/${id}`, { body: 'Опять холодная' });
  for (const place of [group, messages]) {
    await expect(place).toContainText('ОПЯТЬ ХОЛОДНАЯ');
    // The old words must be gone as well: a new text drawn beside the translated one would pass
    // the check above.
    await expect(place).not.toContainText('ТЁПЛАЯ');
  }

  await service.as('elena', `POST /chats/${chatId}/polls`, { question: 'Купаемся?', options: ['Да', 'Нет'] });
  await messages.getByRole('button', { name: 'ДА' }).click();
  await expect(messages).toContainText('1 ГОЛОС');
  await expect(messages.getByRole('button', { name: 'ДА' })).toContainText('100%');

  // Another chat is opened so that the next messages count as unread. The first then reads `ПЛЫВУ
  // 1-Й КРУГ1` in the list, where the last 1 is the counter.
  await openChat(page, 'Семья');
  for (const count of [1, 2]) {
    await write({ body: `Плыву ${count}-й круг` });
    // The number of new messages follows the words.
    await expect(group).toContainText(`ПЛЫВУ ${count}-Й КРУГ${count}`);
  }
  // The sign comes before the time.
  await service.as('dasha', 'POST /chats/bulk', { chatIds: [Number(chatId)], action: 'mute' });
  await expect(group.getByRole('img', { name: 'Без звука' })).toBeVisible();
  await group.click();
  await editor(page).fill('Беру полотенце');
  await expect(group).toContainText('БЕРУ ПОЛОТЕНЦЕ');
  // `getByText` ignores the case of a plain string, so a translated notice of failure would be
  // found, too.
  await expect(page.getByText('Не удалось')).toHaveCount(0);
});

test('the viewer of a translated page shows a corrected caption', async ({ openAs, service }) => {
  const page = await openAs('olshansky');
  await openChat(page, 'Снято и записано');
  const photos = page.locator('[data-msg-id]').filter({ hasText: 'марка с котом' });
  const id = await photos.getAttribute('data-msg-id');
  await photos.getByRole('button', { name: 'Открыть фото' }).first().click();
  const viewer = page.getByRole('dialog');
  await expect(viewer).toContainText('марка с котом');
  await translate(page);
  await expect(viewer).toContainText('МАРКА С КОТОМ');
  await service.as('anna', `PATCH /messages/${id}`, { body: 'Берег, сосны и марка с совой' });
  await expect(viewer).toContainText('МАРКА С СОВОЙ');
});

test('a found message follows its correction on a translated page, and the fingerprint its key', async ({
  openAs,
  service,
}) => {
  const chatId = await openGroup(service, ['elena', 'dasha']);
  const { message } = await service.as('elena', `POST /chats/${chatId}/messages`, { body: 'Счёт 1717' });
  const page = await openAs('dasha', { path: `/m/${chatId}` });
  await button(page, 'Поиск в чате').click();
  await page.getByPlaceholder('Поиск в чате').fill('счёт');
  // The title is matched without its first letter, so the case of that letter does not matter. The
  // translator changes text nodes, not attributes, so the title still fits afterwards.
  const hit = page.getByTitle(/ерейти к сообщению$/);
  await expect(hit).toContainText('1717');
  await translate(page);
  await service.as('elena', `PATCH /messages/${(message as { id: number }).id}`, { body: 'Счёт 7171' });
  await expect(hit).toContainText('7171');

  await openSection(page, 'security');
  // Eight or more pairs of hexadecimal digits, with or without colons. The digits are upper-case
  // already, so the translation leaves the value as it was, and a difference at the end means a
  // new key.
  const fingerprint = page.getByText(/^(?:[\dA-F]{2}:?){8,}$/);
  const old = await fingerprint.innerText();
  await button(page, 'ОБНОВИТЬ').click();
  await button(page, 'ПРОДОЛЖИТЬ').click();
  await expect(fingerprint).not.toHaveText(old);
});
