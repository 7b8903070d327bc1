/*
 * Drives the business settings page in real browser pages and checks the outcome on screen, in
 * another user's page and in what the service has stored. The tests type into the form, press
 * "Сохранить всё" and then compare. Calls to service.disturb stand just before the request that
 * should fail or be slow, while service.as reads the settings without going through the page.
 * Tests with two pages show that one user's or device's work reaches the other and is not
 * overwritten by it.
 */
import type { Page } from '@playwright/test';
import { button, editor, openSection } from '../support/app-parts.ts';
import { expect, test } from '../support/fixtures.ts';

test('a new customer gets a greeting and a prepared answer', async ({ openAs }) => {
  const shop = await openAs('gorod032');
  await openSection(shop, 'business');
  // The switch and the text field below share one label, so only the role tells them apart.
  await shop.getByRole('switch', { name: 'Автоответ на первое сообщение' }).click();
  await shop.getByRole('textbox', { name: 'Автоответ на первое сообщение' }).fill('Спасибо, что написали!');
  await shop.getByLabel('Категория').fill('Газета');
  await shop.getByPlaceholder('Ярлык (напр. /price)').fill('foto');
  await shop.getByLabel('Добавить медиа').setInputFiles('service/demo/files/photos/lake.webp');
  // The file name has to show before the template is added. While a picture is still loading, a
  // save is answered with "Дождитесь загрузки медиа", as a later test checks.
  await expect(shop.getByText('lake.webp')).toBeVisible();
  await button(shop, 'Добавить шаблон').click();
  await expect(shop.getByText('Медиа-шаблон · 1 медиа')).toBeVisible();
  await button(shop, 'Сохранить всё').click();
  await expect(shop.getByText('Сохранено')).toBeVisible();

  // The customer comes in after the shop's save has been confirmed. A greeting that was not stored
  // yet could not answer this first message.
  const customer = await openAs('gorod031', { path: '/u/gorod032' });
  await button(customer, 'Открыть').click();
  await editor(customer).fill('Здравствуйте!');
  await editor(customer).press('Enter');
  await expect(customer.getByRole('log').getByText('Спасибо, что написали!')).toBeVisible();

  // The name is either "Чаты" alone or "Чаты, " with more text behind it, so both forms are
  // accepted.
  await button(shop, 'Чаты')
    .or(shop.getByRole('button', { name: /^Чаты, / }))
    .click();
  await shop.locator('.list-pane').getByText('Спасибо, что написали!').click();
  // Part of the shortcut must be enough: "/fo" has to offer "/foto".
  await editor(shop).fill('/fo');
  await shop.getByText('/foto').click();
  await expect(customer.getByRole('log').locator('img')).toHaveCount(1);
});

test('nothing can be saved before the settings have loaded', async ({ openAs, service }) => {
  const page = await openAs('olshansky');
  // The disturbance comes after the page has opened but before the section does, so it is the
  // first load of the settings that fails. The press on "Повторить" then gets a normal answer.
  await service.disturb({ path: '^/business/settings', status: 503 });
  await openSection(page, 'business');
  await expect(page.getByText('Не удалось загрузить настройки бизнеса')).toBeVisible();
  // The button has to be missing, not just disabled. A form without loaded values could replace
  // the stored settings with blanks.
  await expect(button(page, 'Сохранить всё')).toHaveCount(0);
  await button(page, 'Повторить').click();
  await expect(page.getByLabel('Категория')).toHaveValue('Мебельная мастерская');
  await button(page, 'Сохранить всё').click();
  await expect(page.getByText('Сохранено')).toBeVisible();
  const readSettings = async () => {
    const { business } = await service.as('olshansky', 'GET /business/settings');
    return business as { profile: { email: string }; quickReplies: { shortcut: string; text: string }[] };
  };
  // Nothing was typed before this save, so a field the test never touched must have survived the
  // round trip.
  expect((await readSettings()).profile.email).toBe('zakaz@olha.example');

  // A template that was typed but not added belongs to "all" too.
  await page.getByPlaceholder('Ярлык (напр. /price)').last().fill('sadovaya');
  await page.getByLabel('Текст ответа').last().fill('Садовая, 5');
  await button(page, 'Сохранить всё').click();
  await expect(page.getByText('/sadovaya')).toBeVisible();
  // Text on the page does not prove that the service has stored it, so the read is repeated until
  // the new template is the last in the list.
  await expect.poll(async () => (await readSettings()).quickReplies.at(-1)).toMatchObject({ shortcut: 'sadovaya' });

  // Whoever presses something else meanwhile has gone on.
  await service.disturb({ path: '^/business/settings', method: 'PUT', delayMs: 3000 });
  // The answer takes three seconds, which leaves time to see the button's busy text and to press
  // elsewhere before the save is done.
  await button(page, 'Сохранить всё').click();
  await expect(button(page, 'Сохранение…')).toBeVisible();
  await page.getByText('/sadovaya').click();
  await expect(button(page, 'Сохранить всё')).toBeEnabled();
  // The finished save must not pull the focus back. The save helper of the next test checks the
  // opposite case, where nobody has pressed anything else.
  await expect(button(page, 'Сохранить всё')).not.toBeFocused();
});

test('what another device has saved stays, and the page shows it after its own save', async ({ openAs, service }) => {
  const [one, other] = await Promise.all([openAs('olshansky'), openAs('olshansky')]);
  // Both pages must hold the old settings before either saves. Otherwise the second would simply
  // load the first one's changes, and nothing would have to be merged.
  for (const page of [one, other]) {
    await openSection(page, 'business');
    await expect(page.getByLabel('Категория')).toHaveValue('Мебельная мастерская');
  }
  const addTemplate = async (page: Page, shortcut: string) => {
    await page.getByPlaceholder('Ярлык (напр. /price)').last().fill(shortcut);
    await page.getByLabel('Текст ответа').last().fill(shortcut);
  };
  const save = async (page: Page) => {
    await button(page, 'Сохранить всё').click();
    await expect(page.getByText('Сохранено')).toBeVisible();
    await expect(button(page, 'Сохранить всё')).toBeFocused();
  };
  const readSettings = async () => {
    const { business } = await service.as('olshansky', 'GET /business/settings');
    const { profile, quickReplies } = business as {
      profile: { address: string; category: string };
      quickReplies: { shortcut: string }[];
    };
    return { ...profile, shortcuts: quickReplies.map(({ shortcut }) => shortcut) };
  };
  // The shortcuts stored at the start are kept, so the final list can be worked out without
  // knowing the demo data.
  const { shortcuts } = await readSettings();
  await one.getByLabel('Адрес').fill('Лесная, 1');
  await addTemplate(one, 'odin');
  await save(one);

  // The latest settings cannot be read, so nothing is sent.
  const before = await readSettings();
  await other.getByLabel('Категория').fill('Столярная');
  await addTemplate(other, 'dva');
  // A save reads the current settings before it writes. This read fails, and the page shows the
  // message given here.
  await service.disturb({ path: '^/business/settings', method: 'GET', status: 503, message: 'Сервер занят' });
  await button(other, 'Сохранить всё').click();
  await expect(other.getByText('Сервер занят')).toBeVisible();
  expect(await readSettings()).toEqual(before);

  // The service saves the settings, but its answer gets lost.
  await other.route(/business\/settings/, async (route) => {
    // Reads pass through. A write really reaches the service through route.fetch, and abort then
    // makes it look like a network failure to the page.
    if (route.request().method() === 'GET') return route.continue();
    await route.fetch();
    await route.abort();
  });
  await button(other, 'Сохранить всё').click();
  await expect(other.getByText('Ошибка сети')).toBeVisible();
  await other.unroute(/business\/settings/);
  await service.disturb({ path: '^/business/settings', method: 'GET', delayMs: 1500 });
  await save(other);
  // The address comes from one device and the category from the other. "dva" was sent twice
  // because the first answer was lost, yet it may be stored only once. Both lists are sorted, so
  // the order does not matter.
  const saved = { address: 'Лесная, 1', category: 'Столярная', shortcuts: [...shortcuts, 'dva', 'odin'] };
  expect({ ...(await readSettings()), shortcuts: (await readSettings()).shortcuts.toSorted() }).toMatchObject({
    ...saved,
    shortcuts: saved.shortcuts.toSorted(),
  });
  // This page never typed the address. It can only have come from the other device's save.
  await expect(other.getByLabel('Адрес')).toHaveValue('Лесная, 1');
  await expect(other.getByText('/odin')).toBeVisible();

  // A template without its picture would be left out.
  await service.disturb({ path: 'upload|attachment', delayMs: 2000, times: 9 });
  await addTemplate(one, 'tri');
  await one.getByLabel('Добавить медиа').setInputFiles('service/demo/files/photos/lake.webp');
  await button(one, 'Сохранить всё').click();
  await expect(one.getByText('Дождитесь загрузки медиа')).toBeVisible();
  await expect(one.getByText('lake.webp')).toBeVisible();
  await save(one);
  await expect(one.getByText('/tri')).toBeVisible();
  // This page had not seen "dva" when it last saved, so its new save must add "tri" without
  // dropping the other device's template.
  expect((await readSettings()).shortcuts).toEqual(expect.arrayContaining(['odin', 'dva', 'tri']));
});

test('corrections can be saved while an earlier text is still on its way', async ({ openAs, service }) => {
  const page = await openAs('olshansky');
  await openSection(page, 'business');
  const template = page.getByPlaceholder('Ярлык (напр. /price)');
  await template.last().fill('dostavka');
  await page.getByLabel('Текст ответа').last().fill('Завтро');
  await service.disturb({ path: '^/business/settings', method: 'PUT', delayMs: 2000, times: 2 });
  // The wait is set up before the press, so the answer cannot be missed, and it is awaited only
  // after the first correction has been made.
  const firstAnswer = page.waitForResponse((answer) => answer.request().method() === 'PUT');
  await button(page, 'Сохранить всё').click();
  await expect(button(page, 'Сохранение…')).toBeDisabled();
  // Finds the template by its exact text, since "Завтр" is also part of "Завтра", and goes up two
  // levels to the element that holds its buttons. The first text field then belongs to the opened
  // template, and the last one to the new template.
  const correct = async (text: string, corrected: string) => {
    await page.getByText(text, { exact: true }).locator('../..').getByRole('button', { name: 'Редактировать' }).click();
    await page.getByLabel('Текст ответа').first().fill(corrected);
    await button(page, 'Сохранить').click();
    await button(page, 'Сохранить всё').click();
  };
  await correct('Завтро', 'Завтр');
  await firstAnswer;
  await correct('Завтр', 'Завтра');
  await expect(page.getByText('Сохранено')).toBeVisible();
  const { business } = await service.as('olshansky', 'GET /business/settings');
  const { quickReplies } = business as { quickReplies: { shortcut: string; text: string }[] };
  // Exactly one entry may remain. A correction stored as a new template would give two texts here.
  expect(quickReplies.filter(({ shortcut }) => shortcut === 'dostavka').map(({ text }) => text)).toEqual(['Завтра']);
});

test('a changed template is kept when its owner goes on to the next one', async ({ openAs, service }) => {
  const page = await openAs('pavel');
  await openSection(page, 'business');
  const text = page.getByLabel('Текст ответа');
  for (const word of ['price', 'time', 'old']) {
    await page.getByPlaceholder('Ярлык (напр. /price)').fill(word);
    await text.fill(word);
    await button(page, 'Добавить шаблон').click();
  }
  const press = (word: string, name: string) =>
    page.getByText(word, { exact: true }).locator('../..').getByRole('button', { name }).click();
  await press('price', 'Редактировать');
  // The text is not confirmed with "Сохранить". Opening the next template, or deleting another one
  // as below, must keep it all the same.
  await text.first().fill('3500 ₽');
  await press('time', 'Редактировать');
  await text.first().fill('За три дня');
  await press('old', 'Удалить');
  await page.getByRole('dialog', { name: 'old' }).getByRole('button', { name: 'Продолжить' }).click();
  await button(page, 'Сохранить всё').click();
  await expect(page.getByText('Сохранено')).toBeVisible();
  const { business } = await service.as('pavel', 'GET /business/settings');
  const { quickReplies } = business as { quickReplies: { text: string }[] };
  expect(quickReplies.map((reply) => reply.text)).toEqual(['3500 ₽', 'За три дня']);
});
