/*
 * Creates polls through the form and votes in them, with attention to what survives a refused
 * request, a chat that appears meanwhile, or a key that is held too long. `poll` finds a poll
 * among the messages by its question, and the helpers from `app-parts` open chats and find
 * buttons. `service.disturb` makes the next matching request fail, after which the same action is
 * repeated and must work. Much of the typing goes to whichever field has the focus, so the order
 * of the key presses matters.
 */
import type { Page } from '@playwright/test';
import { button, openChat, row } from '../support/app-parts.ts';
import { expect, test } from '../support/fixtures.ts';

/**
 * Gives a locator and not an element, so it is looked up anew at every use and stays valid when
 * the message is drawn again.
 */
const poll = (page: Page, question: string) => page.getByRole('article').filter({ hasText: question });

test('votes are counted at once and for everybody, and the voters can be seen', async ({ openAs, service }) => {
  const [dasha, elena] = await Promise.all([openAs('dasha'), openAs('elena', { phone: true })]);
  await Promise.all([openChat(dasha, 'Семья'), openChat(elena, 'Семья')]);
  await button(dasha, 'Прикрепить').click();
  await button(dasha, 'Опрос').click();
  const dialog = dasha.getByRole('dialog', { name: 'Новый опрос' });
  const create = dialog.getByRole('button', { name: 'Создать' });
  await dialog.getByRole('textbox', { name: 'Вопрос' }).fill(' Что печём? ');
  await dialog.getByRole('textbox', { name: 'Ответ 1' }).fill('Шарлотку');
  await button(dasha, 'Добавить ответ').click();
  // The new field has taken the focus, so the spaces land there. A blank answer does not count,
  // and with only one real answer the poll cannot be created.
  await dasha.keyboard.type('   ');
  await expect(create).toBeDisabled();
  await button(dasha, 'Добавить ответ').click();
  await dasha.keyboard.type('Пирог с капустой');
  await dialog.locator('input[type=file]').setInputFiles('service/demo/files/photos/dacha.webp');
  await expect(dialog.getByRole('img', { name: 'Обложка опроса' })).toBeVisible();

  // After a refusal, the form keeps its texts.
  await service.disturb({ path: '/polls', status: 500 });
  await create.click();
  await expect(dialog.getByRole('alert')).toHaveText('Не удалось создать опрос. Попробуйте ещё раз.');
  // The refusal was for one request, so the second press goes through with the texts that are
  // still in the form.
  await create.click();
  await expect(dialog).toHaveCount(0);

  const [own, seen] = [poll(dasha, 'Что печём?'), poll(elena, 'Что печём?')];
  // The texts of neighbouring elements are joined without spaces. The blank second answer was left
  // out, so Пирог с капустой directly follows Шарлотку.
  await expect(seen).toContainText('Шарлотку0%Пирог с капустой0%');
  await expect(button(elena, 'Кто голосовал')).toHaveCount(0);
  await Promise.all([own, seen].map((one) => one.getByRole('button', { name: /^Шарлотку/ }).click()));
  // Both pages must reach the same total, each with its own vote marked, although each of them
  // cast only one of the two.
  for (const one of [own, seen]) {
    await expect(one).toContainText('Открытое голосование · 2 голоса');
    await expect(one.getByRole('button', { name: /^Шарлотку/ })).toHaveAttribute('aria-pressed', 'true');
  }

  // The changed vote is refused, so the mark has to return to Шарлотку and the total stays at 2.
  // The focus remains on the answer that was pressed, so a user of the keyboard does not lose the
  // place.
  await service.disturb({ path: '/votes', status: 500 });
  await seen.getByRole('button', { name: /^Пирог/ }).press('Enter');
  await expect(seen.getByRole('button', { name: /^Шарлотку/ })).toHaveAttribute('aria-pressed', 'true');
  await expect(seen).toContainText('2 голоса');
  await expect(seen.getByRole('button', { name: /^Пирог/ })).toBeFocused();

  // By key, too: right after votes that have just come, a press by mouse may be dropped.
  await button(elena, 'Кто голосовал').press('Enter');
  const voters = elena.getByRole('dialog', { name: 'Результаты голосования' });
  await expect(voters).toContainText('Шарлотку · 2');
  await expect(voters).toContainText('Даша Мирная');
  await expect(voters).toContainText('Пирог с капустой · 0Нет голосов');
});

test('a poll can be the first message of a chat, and survives a first refusal', async ({ openAs, service }) => {
  const { data } = await service.as('gleb', 'GET /me');
  // The address names a person instead of a chat, as the two have none yet.
  const page = await openAs('igor', { path: `/m/peer:${(data as { user: { id: number } }).user.id}` });
  await button(page, 'Прикрепить').click();
  await button(page, 'Опрос').click();
  const dialog = page.getByRole('dialog', { name: 'Новый опрос' });
  await dialog.getByRole('textbox', { name: 'Вопрос' }).fill('Берём лодку?');
  await dialog.getByRole('textbox', { name: 'Ответ 1' }).fill('Да');
  // The form starts with one answer, and Enter in it adds the next and moves there, so Нет becomes
  // the second.
  await page.keyboard.press('Enter');
  await page.keyboard.type('Нет');
  await service.disturb({ path: '/polls', status: 500 });
  await dialog.getByRole('button', { name: 'Создать' }).click();
  await expect(dialog.getByRole('alert')).toBeInViewport();
  await dialog.getByRole('button', { name: 'Создать' }).click();
  // The chat is made along with the poll, and the address changes from the person to the number of
  // the chat. One poll in it shows that the refused attempt left nothing behind.
  await expect(page).toHaveURL(/\/m\/\d+$/);
  await expect(page.getByRole('dialog')).toHaveCount(0);
  await expect(poll(page, 'Берём лодку?')).toHaveCount(1);
});

test('a poll that is being made stays when the other person writes first', async ({ openAs, service }) => {
  const page = await openAs('igor', { path: `/m/peer:${await service.idOf('gleb')}` });
  const dialog = page.getByRole('dialog', { name: 'Новый опрос' });
  const open = async () => {
    await button(page, 'Прикрепить').click();
    await button(page, 'Опрос').click();
  };
  await open();
  await dialog.getByRole('textbox', { name: 'Вопрос' }).fill('Берём лодку?');
  await dialog.getByRole('textbox', { name: 'Ответ 1' }).fill('Да');
  // The other person creates the chat and writes in it while the form is open, so the page has to
  // switch from the person to a real chat underneath the dialog.
  const { chat } = await service.as('gleb', 'POST /chats/private', { userId: Number(await service.idOf('igor')) });
  const { id } = chat as { id: number };
  await service.as('gleb', `POST /chats/${id}/messages`, { body: 'Едем в субботу?', clientId: 'pending-gleb' });
  await expect(row(page, 'Глеб Осокин')).toContainText('Едем в субботу?');

  // The form must still have the focus after the switch, since these keys go to no named field.
  await page.keyboard.press('Enter');
  await page.keyboard.type('Нет');
  // Escape closes the form but keeps what was written, so after opening it again the poll can be
  // created at once. Only creating it empties the form, as the last check shows.
  await page.keyboard.press('Escape');
  await expect(page.getByRole('article').filter({ hasText: 'Едем в субботу?' })).toBeVisible();
  await open();
  await dialog.getByRole('button', { name: 'Создать' }).click();
  await expect(page.getByRole('dialog')).toHaveCount(0);
  await expect(poll(page, 'Берём лодку?')).toContainText('Нет');
  await open();
  await expect(dialog.getByRole('textbox', { name: 'Вопрос' })).toHaveValue('');
});

test('a key that is still held presses nothing else, and words in a field that got the focus by itself stay there', async ({
  openAs,
  service,
}) => {
  const page = await openAs('anna');
  // The code that watches the focus comes with the stories.
  await page.getByRole('region', { name: 'Истории' }).waitFor();
  // Within this test the name hides the imported `row` helper.
  const row = page.locator('.list-pane').getByRole('group', { name: 'Марина Снежина' });
  await row.press('Enter');
  await button(page, 'Прикрепить').press('Enter');
  await button(page, 'Опрос').press('Enter');
  const answers = page.getByRole('textbox', { name: /^Ответ/ });
  await button(page, 'Добавить ответ').press('Enter');
  await expect(answers).toHaveCount(2);

  // The key goes down on the delete button, and the focus then moves to the only answer left. A
  // second `down` without an `up` counts as a repeat of the held key. In an answer field Enter
  // would add another one, so the count must still be 1.
  await button(page, 'Удалить ответ 1').focus();
  await page.keyboard.down('Enter');
  await expect(answers).toBeFocused();
  await page.keyboard.down('Enter');
  await page.keyboard.up('Enter');
  await expect(answers).toHaveCount(1);

  await page.keyboard.type('В субб');
  // The number is read now, because archiving takes the row out of the list.
  const chatId = Number(await row.getAttribute('data-chat-id'));
  // The list changes in the middle of a word. The remaining letters must reach the same field, so
  // that В субб and оту make up the whole answer.
  await service.as('anna', 'POST /chats/bulk', { chatIds: [chatId], action: 'archive' });
  await expect(row).toHaveCount(0);
  await page.keyboard.type('оту');
  await expect(answers).toHaveValue('В субботу');
});
