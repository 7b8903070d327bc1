/*
 * Drives the bot section of the settings through the browser: creating, editing, inviting to and
 * deleting bots, and replacing their tokens. The tests open the section as a signed-in user and
 * make a bot either through the form or directly in the service. Many of them then make the
 * service slow or let it fail, act in the meantime, and check what the page shows once the answer
 * comes. An answer that is held back has to be released before the test can see its effect. Others
 * compare two pages of one account, or the page with the requests that it sent.
 */
import type { Page } from '@playwright/test';
import { button, openSection } from '../support/app-parts.ts';
import { expect, test } from '../support/fixtures.ts';

async function openBots(page: Page): Promise<void> {
  await openSection(page, 'bots');
  await expect(page.getByText('Документация и примеры')).toBeVisible();
}

/**
 * Expects the list of bots to be open and ends on the page of the new bot, so a caller that needs
 * the list has to go back first.
 */
async function createBot(page: Page, name: string, username: string): Promise<void> {
  await button(page, 'Создать бота').click();
  await page.getByPlaceholder('Имя бота').fill(name);
  await page.getByPlaceholder(/^Username/).fill(username);
  await button(page, 'Создать').click();
  await expect(page.getByRole('heading', { name })).toBeVisible();
}

test('a bot gets a picture and commands, and talks to the people that its owner invites', async ({
  openAs,
  service,
}) => {
  const igor = await openAs('igor');
  await openBots(igor);
  await createBot(igor, 'Заказы', 'zakazy');
  // The focus moves into the opened page.
  await igor.keyboard.press('Tab');
  await expect(button(igor, 'Назад')).toBeFocused();

  await button(igor, 'Редактировать профиль').click();
  await igor.getByPlaceholder('Описание (необязательно)').fill('Принимаю заказы');
  await igor.getByLabel('Загрузить аватар').setInputFiles('service/demo/files/photos/wood.webp');
  // While the profile form is open, the page has more than one button with this name. The one of
  // the profile comes first.
  await button(igor, 'Сохранить').first().click();
  await expect(igor.getByText('Принимаю заказы')).toBeVisible();
  // The alternative text of the picture is made from the first two letters of the name: «Заказы»
  // gives «ЗА».
  await expect(igor.getByAltText('ЗА')).toBeVisible();

  // Characters that a command may not hold are dropped, not converted: «Price-list» loses its
  // capital P and its hyphen and becomes /ricelist.
  await igor.getByPlaceholder('команда').fill('Price-list');
  await igor.getByPlaceholder('описание', { exact: true }).fill('Цены');
  await button(igor, 'Сохранить команды').click();
  await expect(igor.getByText('/ricelist')).toBeVisible();
  await expect(igor.getByPlaceholder('команда')).toHaveValue('');

  // The bot is made private first, and the other user then gets in through an invitation link.
  await igor.getByRole('switch', { name: 'Частный бот' }).click();
  await button(igor, 'Сгенерировать').click();
  const link = (await igor.getByText(/\/invite\//).textContent()) ?? '';
  // Just the path of the link is used, so it opens on the server under test whatever host it
  // names.
  const anna = await openAs('anna', { path: new URL(link).pathname });
  await button(anna, 'Присоединиться').click();
  await button(anna, 'Запустить').click();
  await expect(anna.getByRole('log').getByText('Здравствуйте! Я Заказы.')).toBeVisible();

  // After returning to the list, the token is hidden again and the list has the changes.
  await expect(igor.getByTitle('Показать')).toBeVisible();
  await igor.getByLabel('Webhook').fill('https://example.com/bot');
  await button(igor, 'Сохранить').click();
  // The button is enabled again when the save is over. Leaving earlier could test the list before
  // it has the new address.
  await expect(button(igor, 'Сохранить')).toBeEnabled();
  // The list cannot be fetched again after this, so the webhook found below has to come from what
  // the page itself kept after saving.
  await service.disturb({ path: '^/bots$', method: 'GET', status: 503 });
  await button(igor, 'Назад').click();
  await igor.getByRole('button', { name: /Заказы.*@zakazy/ }).click();
  await expect(igor.getByText('Токен скрыт')).toBeVisible();
  await expect(igor.getByLabel('Webhook')).toHaveValue('https://example.com/bot');

  await button(igor, 'Удалить бота').click();
  await button(igor, 'Продолжить').click();
  await expect(igor.getByText('Документация и примеры')).toBeVisible();
  await expect(igor.getByText('@zakazy')).toHaveCount(0);
  // The bot also has to leave the chat list of the invited user, whose page is not reloaded.
  await expect(anna.locator('.list-pane').getByText('Заказы')).toHaveCount(0);
});

test('a bot that is being created in another place is not mistaken for a new one', async ({ openAs, service }) => {
  const igor = await openAs('igor');
  // The flag in the storage and the event belong together: the event tells the page that is
  // already open, which would otherwise not look at the flag again.
  await igor.evaluate(() => {
    localStorage.setItem('chat:development', '1');
    dispatchEvent(new CustomEvent('chat-dev-unlocked'));
  });
  // The first creation hangs while its dialog is closed and a bot with the same name and login is
  // made in the settings. The page has to open that bot instead of confusing it with the one still
  // on its way.
  await service.disturb({ method: 'POST', path: '^/bots$', delayMs: 60_000 });
  await button(igor, 'Новое сообщение').click();
  const form = igor.getByRole('dialog');
  await form.getByRole('button', { name: /^Создать бота/ }).click();
  await form.getByPlaceholder(/^Имя/).fill('Погода');
  await form.getByPlaceholder(/^Login/).fill('pogoda');
  await button(igor, 'Создать бота').click();
  await button(igor, 'Закрыть').click();
  await openBots(igor);
  await createBot(igor, 'Погода', 'pogoda');
  await expect(igor.getByText('@pogoda').first()).toBeVisible();
});

test('a new picture is uploaded once, also if its owner writes on while it is being saved', async ({
  openAs,
  service,
}) => {
  await service.as('marina', 'POST /bots', { name: 'Погода', username: 'pogoda_test' });
  const page = await openAs('marina');
  await openBots(page);
  await page.getByRole('button', { name: /Погода/ }).click();
  await button(page, 'Редактировать профиль').click();
  const description = page.getByPlaceholder('Описание (необязательно)');
  // The button is looked up through the form that holds the description, because the page has
  // other buttons to save with.
  const save = page.locator('form', { has: description }).getByRole('button', { name: 'Сохранить' });
  await description.fill('Ветер');
  await page.getByLabel('Загрузить аватар').setInputFiles('service/demo/files/photos/wood.webp');
  const sent: string[] = [];
  // Records the body of each PATCH in the order of sending; a request without a body counts as an
  // empty text.
  page.on('request', (request) => request.method() === 'PATCH' && sent.push(request.postData() ?? ''));
  await service.disturb({ method: 'PATCH', path: '^/bots/pogoda_test', delayMs: 60_000 });
  await save.click();
  // Goes on only when the first save has left the page. Its answer is still held back, so the text
  // that follows is typed during the save.
  await expect.poll(() => sent).toEqual([expect.stringContaining('avatarUrl')]);
  await description.fill('Ветер и дождь');
  await service.letGo();
  // The form has to be still open after the first answer, because it holds text that was not part
  // of that save. It closes after the second one.
  await save.click();
  await expect(description).toHaveCount(0);
  await expect(page.getByText('Ветер и дождь')).toBeVisible();
  // Two requests and no more: the first carries the picture, the second leaves it out, since it
  // has been stored already.
  expect(sent).toEqual([expect.stringContaining('avatarUrl'), expect.not.stringContaining('avatarUrl')]);
});

test('changes that the service refuses are undone, and the user is told', async ({ openAs, service }) => {
  const page = await openAs('marina');
  await openBots(page);
  await createBot(page, 'Погода', 'pogoda_test');
  // Two failures are enough for both steps: the first meets the change of access, the second the
  // deletion.
  await service.disturb({ path: '^/bots/pogoda_test', status: 503, times: 2 });
  const privacy = page.getByRole('switch', { name: 'Частный бот' });
  await privacy.click();
  await expect(page.getByText('Не удалось изменить доступ к боту')).toBeVisible();
  // The switch has moved with the click, so it has to return to the state that the service still
  // holds.
  await expect(privacy).not.toBeChecked();
  await button(page, 'Удалить бота').click();
  await button(page, 'Продолжить').click();
  await expect(page.getByText('Не удалось удалить бота')).toBeVisible();
  await expect(page.getByRole('heading', { name: 'Погода' })).toBeVisible();
});

test('a slow answer about one bot does not take away the page of another', async ({ openAs, service }) => {
  for (const username of ['pogoda_test', 'sovet_test'])
    await service.as('marina', 'POST /bots', { name: username, username });
  const page = await openAs('marina');
  await openBots(page);
  const open = (username: string) => page.getByRole('button', { name: new RegExp(`@${username}`) }).click();
  const late = { path: '^/bots', delayMs: 60_000 };
  // Releases the held answer and makes sure that it has arrived. The heading is there already, so
  // without the pause the check would pass before the page could wrongly move away.
  const answer = async (method: string) => {
    const isAnswered = page.waitForResponse((reply) => reply.request().method() === method);
    await service.letGo();
    await isAnswered;
    await page.waitForTimeout(500);
    await expect(page.getByRole('heading', { name: 'sovet_test' })).toBeVisible();
  };
  await open('pogoda_test');
  await service.disturb({ ...late, method: 'DELETE' });
  await button(page, 'Удалить бота').click();
  await button(page, 'Продолжить').click();
  // The user leaves while the deletion is still running and opens the other bot; the late answer
  // must not close that page.
  await button(page, 'Назад').click();
  await open('sovet_test');
  await answer('DELETE');
  await button(page, 'Назад').click();
  // The late answer is not ignored either: the deleted bot has to be missing from the list.
  await expect(page.getByText('@pogoda_test')).toHaveCount(0);

  await service.disturb({ ...late, method: 'POST' });
  await button(page, 'Создать бота').click();
  await page.getByPlaceholder('Имя бота').fill('Заказы');
  await page.getByPlaceholder(/^Username/).fill('zakazy_test');
  await button(page, 'Создать').click();
  // The creation is still waiting, so its answer comes while another bot is open. The new bot must
  // not open by itself, but it has to stand in the list afterwards.
  await open('sovet_test');
  await answer('POST');
  await button(page, 'Назад').click();
  await expect(page.getByText('@zakazy_test')).toBeVisible();
});

test('two devices change one bot, and neither undoes the other', async ({ openAs, service }) => {
  const name = 'pogoda_test';
  await service.as('marina', 'POST /bots', { name: 'Погода', username: name });
  const [one, other] = await Promise.all([openAs('marina'), openAs('marina')]);
  for (const page of [one, other]) {
    await openBots(page);
    await page.getByRole('button', { name: /Погода/ }).click();
    // Both pages load the bot before either changes it, so each later save starts from a state
    // that the other page has made old.
    await expect(page.getByPlaceholder('команда')).toBeVisible();
  }
  const addCommand = async (page: Page, command: string) => {
    await page.getByPlaceholder('команда').fill(command);
    await button(page, 'Сохранить команды').click();
    await expect(page.getByText(`/${command}`, { exact: true })).toBeVisible();
  };
  await addCommand(one, 'today');
  await addCommand(other, 'week');
  // The second page did not know this command when it was opened. If it saved its own old list,
  // /today would be lost.
  await expect(other.getByText('/today')).toBeVisible();

  await one.getByLabel('Webhook').fill('https://example.com/new');
  await button(one, 'Сохранить').click();
  const botOf = async () => ((await service.as('marina', 'GET /bots')).bots as object[])[0];
  await expect.poll(botOf).toMatchObject({ webhookUrl: 'https://example.com/new' });
  await other.getByLabel('Секрет').fill('secret-47');
  await button(other, 'Сохранить').click();
  // The second page still had the old webhook when it saved the secret. It has to send its own
  // change and take over the address set by the first, not write the old value back.
  await expect(other.getByLabel('Webhook')).toHaveValue('https://example.com/new');
  // Otherwise the next save would bring this secret back, although the first device may have changed it.
  await expect(other.getByLabel('Секрет')).toHaveValue('');

  await button(one, 'Редактировать профиль').click();
  await one.getByPlaceholder('Имя бота').fill('Погода у реки');
  await button(one, 'Сохранить').first().click();
  await expect(one.getByRole('heading', { name: 'Погода у реки' })).toBeVisible();
  await button(other, 'Редактировать профиль').click();
  await other.getByPlaceholder('Описание (необязательно)').fill('Ветер и дождь');
  await button(other, 'Сохранить').first().click();
  // This page changed just the description, and the new name from the other one has to survive and
  // appear here. The service is asked as well, since a heading alone would not show what was
  // stored.
  await expect(other.getByRole('heading', { name: 'Погода у реки' })).toBeVisible();
  expect(await botOf()).toMatchObject({ name: 'Погода у реки', webhookUrl: 'https://example.com/new' });
});

test('a token that is being replaced cannot be copied any more', async ({ openAs, service }) => {
  const page = await openAs('marina');
  await openBots(page);
  await createBot(page, 'Погода', 'pogoda_test');
  const copy = button(page, 'Копировать');
  await expect(copy).toBeEnabled();
  // Holds back the new token, so the state in between can be seen: the old token is about to lose
  // its value and must not be copied.
  await service.disturb({ method: 'POST', path: '^/bots/pogoda_test/token', delayMs: 60_000 });
  await button(page, 'Перегенерировать').click();
  await button(page, 'Продолжить').click();
  await expect(copy).toBeDisabled();
  await service.letGo();
  // The button comes back only after the answer, when there is a new token to copy.
  await expect(copy).toBeEnabled();
});
