import type { Page } from '@playwright/test';
import { expect, test } from '../support/fixtures.ts';

const editor = (page: Page) => page.getByRole('textbox', { name: 'Сообщение' });
const message = (page: Page, text: string) => page.getByRole('log').getByText(text, { exact: true });

async function openChat(page: Page, name: string): Promise<void> {
  await page.locator('.list-pane').getByRole('group', { name, exact: true }).click();
  await expect(editor(page)).toBeVisible();
}

async function write(page: Page, text: string): Promise<void> {
  await editor(page).fill(text);
  await editor(page).press('Enter');
}

/** Edits the newest message as soon as it has reached the service. */
async function editLast(page: Page, text: string): Promise<void> {
  await expect(async () => {
    await editor(page).press('ArrowUp');
    await expect(editor(page)).toHaveValue(text, { timeout: 500 });
  }).toPass();
}

test('a message is on screen as soon as it is sent, and the user can write the next one', async ({ openAs }) => {
  const [anna, lev] = await Promise.all([openAs('anna'), openAs('olshansky')]);
  await openChat(lev, 'Анна Вересова');
  await openChat(anna, 'Лев Ольшанский');
  await expect(editor(lev)).toBeFocused();
  await lev.keyboard.type('Сразу');
  const shownAfterKey = await editor(lev).evaluate(async (field: HTMLTextAreaElement) => {
    field.dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', bubbles: true, cancelable: true }));
    await Promise.resolve();
    return [document.querySelector('[role=log]')?.textContent?.includes('Сразу'), field.value];
  });
  expect(shownAfterKey).toEqual([true, '']);

  await editor(lev).pressSequentially('one');
  await editor(lev).press('Shift+Enter');
  await editor(lev).pressSequentially('two');
  await editor(lev).press('Enter');
  await expect(message(anna, 'Сразу')).toBeVisible();
  await expect(anna.getByRole('article', { name: 'one two' })).toBeVisible();
});

test('keys edit the last message, and Escape ends one thing at a time', async ({ openAs }) => {
  const page = await openAs('olshansky');
  await openChat(page, 'Марина Снежина');
  await write(page, 'Буду в семь');
  await editLast(page, 'Буду в семь');
  await write(page, 'Буду в восемь');
  await expect(message(page, 'Буду в восемь')).toBeVisible();
  await expect(message(page, 'Буду в семь')).toHaveCount(0);
  await expect(editor(page)).toHaveValue('');

  await editLast(page, 'Буду в восемь');
  await editor(page).press('ControlOrMeta+a');
  const formatBar = page.getByRole('toolbar', { name: 'Редактирование и форматирование текста' });
  await formatBar.getByRole('button', { name: 'Жирный' }).click();
  await expect(editor(page)).toHaveValue('**Буду в восемь**');
  await editor(page).press('ControlOrMeta+a');
  await editor(page).press('Escape');
  await expect(formatBar).toHaveCount(0);
  await expect(page.getByText('Редактирование сообщения')).toBeVisible();
  await editor(page).press('Escape');
  await expect(page.getByText('Редактирование сообщения')).toHaveCount(0);
  await expect(editor(page)).toHaveValue('');
  await editor(page).press('Escape');
  await expect(editor(page)).toHaveCount(0);
});

test('a slow edit can be cancelled without losing its text or the text written since', async ({ openAs, service }) => {
  const page = await openAs('olshansky');
  await openChat(page, 'Ольга Лунина');
  await write(page, 'Ключи у вахтёра');
  await editLast(page, 'Ключи у вахтёра');
  await service.disturb({ method: 'PATCH', path: '/messages/', delayMs: 6000 });
  await write(page, 'Ключи у Павла');
  await page.getByRole('button', { name: 'Отмена' }).click();
  await editor(page).fill('Ключи у Павла, до семи');
  await expect(message(page, 'Ключи у Павла')).toBeVisible();
  await expect(editor(page)).toHaveValue('Ключи у Павла, до семи');
  await editor(page).press('Enter');
  await expect(message(page, 'Ключи у Павла, до семи')).toBeVisible();
  await expect(editor(page)).toHaveValue('');

  await editLast(page, 'Ключи у Павла, до семи');
  await editor(page).fill('Ключи у Павла, до восьми');
  await openChat(page, 'Марина Снежина');
  await openChat(page, 'Ольга Лунина');
  await expect(editor(page)).toHaveValue('');
  await editLast(page, 'Ключи у Павла, до восьми');
});

test('a draft survives closing the page and appears on the user’s other devices', async ({ openAs }) => {
  const [desk, phone] = await Promise.all([openAs('olshansky'), openAs('olshansky', { phone: true })]);
  await openChat(phone, 'Глеб Осокин');
  await openChat(desk, 'Глеб Осокин');
  await editor(desk).fill('Лодка ещё');
  await expect(editor(phone)).toHaveValue('Лодка ещё');
  await editor(desk).fill('Лодка ещё течёт?');
  await desk.reload();
  await expect(editor(desk)).toHaveValue('Лодка ещё течёт?');
  await editor(desk).press('Enter');
  await expect(editor(phone)).toHaveValue('');
});

test('a message arrives exactly once, no matter when its page was closed', async ({ openAs, service }) => {
  test.slow(); // This test loads the page seven times.
  const [anna, lev] = await Promise.all([openAs('anna'), openAs('olshansky')]);
  await openChat(anna, 'Лев Ольшанский');
  await openChat(lev, 'Анна Вересова');
  const texts = ['Сразу закрыта', 'Закрыта чуть позже', 'Закрыта без ответа', 'Закрыта до отправки'];
  const faults = [null, null, { delayMs: 1500 }, { status: 503 }];
  for (const [index, text] of texts.entries()) {
    const fault = faults[index];
    if (fault) await service.disturb({ method: 'POST', path: '/messages$', ...fault });
    await write(lev, text);
    if (index === 1) await lev.waitForTimeout(20);
    await lev.reload();
    await expect(message(lev, text)).toHaveCount(1);
    await expect(editor(lev)).toHaveValue('');
  }
  const retry = lev.getByRole('log').getByRole('button', { name: 'Повторить' });
  await expect(async () => {
    // A button can disappear meanwhile, when the service confirms that it has the message.
    for (const button of await retry.all()) await button.click({ timeout: 2000 }).catch(() => undefined);
    for (const text of texts) await expect(message(anna, text)).toBeVisible({ timeout: 1000 });
  }).toPass();
  for (const page of [anna, lev]) {
    for (const text of texts) await expect(message(page, text)).toHaveCount(1);
  }
  await lev.reload();
  for (const text of texts) await expect(message(lev, text)).toHaveCount(1);
  await expect(retry).toHaveCount(0);
});

test('a refused message says why, and can be sent again', async ({ openAs, service }) => {
  const page = await openAs('olshansky');
  await openChat(page, 'Игорь Ладогин');
  await service.disturb({ method: 'POST', path: '/messages$', status: 400, message: 'Слишком много петель' });
  await write(page, 'Петли привезу');
  await expect(page.getByText('Не отправлено: Слишком много петель')).toBeVisible();
  await page.getByRole('log').getByRole('button', { name: 'Повторить' }).click();
  await expect(page.getByRole('log').getByRole('button', { name: 'Повторить' })).toHaveCount(0);
  await expect(message(page, 'Петли привезу')).toHaveCount(1);
});

test('two tabs share unsent messages: deleting or sending one changes both tabs', async ({ openAs, service }) => {
  const first = await openAs('olshansky');
  await openChat(first, 'Игорь Ладогин');
  await service.disturb({ method: 'POST', path: '/messages$', status: 400, times: 2 });
  for (const text of ['Возьму рубанок', 'Возьму стамеску']) {
    await write(first, text);
    await expect(first.getByRole('log').getByRole('button', { name: 'Повторить' }).last()).toBeVisible();
  }
  const second = await first.context().newPage();
  await second.goto(first.url());
  const waiting = second.getByRole('log').getByRole('button', { name: 'Повторить' });
  await expect(waiting).toHaveCount(2);

  await message(first, 'Возьму рубанок').click({ button: 'right' });
  await first.getByRole('menuitem', { name: 'Удалить' }).click();
  await first.getByRole('dialog').getByRole('button', { name: 'Удалить' }).click();
  await expect(message(second, 'Возьму рубанок')).toHaveCount(0);
  await first.getByRole('log').getByRole('button', { name: 'Повторить' }).click();
  await expect(waiting).toHaveCount(0);
  await expect(message(second, 'Возьму стамеску')).toHaveCount(1);
  await second.reload();
  await expect(message(second, 'Возьму стамеску')).toHaveCount(1);
  await expect(message(second, 'Возьму рубанок')).toHaveCount(0);
});
