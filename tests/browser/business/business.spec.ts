import type { Page } from '@playwright/test';
import { expect, test } from '../support/fixtures.ts';

const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true });
const editor = (page: Page) => page.getByRole('textbox', { name: 'Сообщение' });

async function openSection(page: Page, section: string): Promise<void> {
  await expect(page.locator('.app-root')).toBeVisible();
  await page.evaluate((name) => {
    window.dispatchEvent(new CustomEvent('chat-open-section', { detail: { section: name } }));
  }, section);
}

test('a new customer gets a greeting and a prepared answer', async ({ openAs }) => {
  const shop = await openAs('gorod032');
  await openSection(shop, 'business');
  await shop.getByRole('switch', { name: 'Автоответ на первое сообщение' }).click();
  await shop.getByRole('textbox', { name: 'Автоответ на первое сообщение' }).fill('Спасибо, что написали!');
  await shop.getByLabel('Категория').fill('Газета');
  await shop.getByPlaceholder('Ярлык (напр. /price)').fill('foto');
  await shop.getByLabel('Добавить медиа').setInputFiles('service/demo/files/photos/lake.webp');
  await expect(shop.getByText('lake.webp')).toBeVisible();
  await button(shop, 'Добавить шаблон').click();
  await expect(shop.getByText('Медиа-шаблон · 1 медиа')).toBeVisible();
  await button(shop, 'Сохранить всё').click();
  await expect(shop.getByText('Сохранено')).toBeVisible();

  const customer = await openAs('gorod031', { path: '/u/gorod032' });
  await button(customer, 'Открыть').click();
  await editor(customer).fill('Здравствуйте!');
  await editor(customer).press('Enter');
  await expect(customer.getByRole('log').getByText('Спасибо, что написали!')).toBeVisible();

  await button(shop, 'Чаты')
    .or(shop.getByRole('button', { name: /^Чаты, / }))
    .click();
  await shop.locator('.list-pane').getByText('Спасибо, что написали!').click();
  await editor(shop).fill('/fo');
  await shop.getByText('/foto').click();
  await expect(customer.getByRole('log').locator('img')).toHaveCount(1);
});

test('nothing can be saved before the settings have loaded', async ({ openAs, service }) => {
  const page = await openAs('olshansky');
  await service.disturb({ path: '^/business/settings', status: 503 });
  await openSection(page, 'business');
  await expect(page.getByText('Не удалось загрузить настройки бизнеса')).toBeVisible();
  await expect(button(page, 'Сохранить всё')).toHaveCount(0);
  await button(page, 'Повторить').click();
  await expect(page.getByLabel('Категория')).toHaveValue('Мебельная мастерская');
  await button(page, 'Сохранить всё').click();
  await expect(page.getByText('Сохранено')).toBeVisible();
  const readSettings = async () => {
    const { business } = await service.as('olshansky', 'GET /business/settings');
    return business as { profile: { email: string }; quickReplies: { shortcut: string; text: string }[] };
  };
  expect((await readSettings()).profile.email).toBe('zakaz@olha.example');

  // A template that was typed but not added belongs to "all" too.
  await page.getByPlaceholder('Ярлык (напр. /price)').last().fill('sadovaya');
  await page.getByLabel('Текст ответа').last().fill('Садовая, 5');
  await button(page, 'Сохранить всё').click();
  await expect(page.getByText('/sadovaya')).toBeVisible();
  await expect.poll(async () => (await readSettings()).quickReplies.at(-1)).toMatchObject({ shortcut: 'sadovaya' });
});
