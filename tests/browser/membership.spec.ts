/*
 * Checks who may read and write in channels, topics and private chats. The tests first build their
 * chat through the service as one account, then open a page and follow what it shows after a
 * press. Ids from the service's replies link the two halves, as they make up the paths of later
 * requests and of the page.
 */
import type { Page } from '@playwright/test';
import { expect, test } from './fixtures.ts';

const composer = (page: Page) => page.getByRole('textbox', { name: 'Сообщение' });
const messages = (page: Page) => page.getByRole('log', { name: 'Сообщения' });
const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true });
/**
 * Takes the id of the record under the given key: { chat: { id: 7 } } with "chat" gives 7. A reply
 * without that key throws.
 */
const idOf = (reply: Record<string, unknown>, key: string) => (reply[key] as { id: number }).id;

test('a visitor reads a public channel, and belongs to it after subscribing', async ({ openAs, service }) => {
  // The last eight digits of the time in milliseconds keep logins of repeated runs apart:
  // 1700000012345 gives "birds12345". They recur after about 28 hours.
  const login = `birds${Date.now() % 1e8}`;
  const made = await service.as('anna', 'POST /chats/channel', { title: 'Птицы у реки', description: '', login });
  const chatId = idOf(made, 'chat');
  await service.as('anna', `PATCH /chats/${chatId}`, { visibility: 'public' });
  await service.as('anna', `POST /chats/${chatId}/messages`, {
    body: 'Прилетели свиристели',
    clientId: `pending-${login}`,
  });

  const page = await openAs('vera', { path: `/c/${login}` });
  await button(page, 'Открыть').click();
  await expect(messages(page)).toContainText('Прилетели свиристели');
  await button(page, 'Подписаться').click();
  await expect(button(page, 'Подписаться')).toHaveCount(0);
  await expect(messages(page)).toContainText('Прилетели свиристели');

  // The loaded page knows only what the service tells it, so this shows that the subscription was
  // stored.
  await page.reload();
  await expect(page.getByRole('heading', { name: 'Птицы у реки' })).toBeVisible();
  await expect(button(page, 'Подписаться')).toHaveCount(0);
});

test('a topic shows its own messages alone', async ({ openAs, service }) => {
  const chatId = idOf(await service.as('anna', 'POST /chats/group', { title: 'Сад', memberIds: [] }), 'chat');
  const topicId = idOf(
    await service.as('anna', `POST /chats/${chatId}/topics`, { title: 'Яблони', color: '#00A500' }),
    'topic',
  );
  await service.as('anna', `POST /chats/${chatId}/messages`, { body: 'Обо всём', clientId: 'pending-1-garden' });
  await service.as('anna', `POST /chats/${chatId}/messages`, {
    body: 'О яблонях',
    clientId: 'pending-2-garden',
    topicId,
  });

  const page = await openAs('anna', { path: `/m/${chatId}` });
  await expect(messages(page)).toContainText('Обо всём');
  await button(page, 'Яблони').click();
  await expect(messages(page)).not.toContainText('Обо всём');
  await expect(messages(page)).toContainText('О яблонях');

  // Written while the topic is open, and then looked for among all messages, which must include
  // those of topics.
  await composer(page).fill('Белый налив');
  await composer(page).press('Enter');
  await button(page, 'Все').click();
  await expect(messages(page)).toContainText('Белый налив');
  await expect(messages(page)).toContainText('Обо всём');
});

test('somebody blocked can be written to again once the block is taken back', async ({ openAs, service }) => {
  // This reply has its record one level deeper, under data, unlike the replies to the POST
  // requests above.
  const { data } = await service.as('gleb', 'GET /me');
  const userId = idOf(data as Record<string, unknown>, 'user');
  const chatId = idOf(await service.as('olga', 'POST /chats/private', { userId }), 'chat');
  await service.as('olga', `POST /users/${userId}/block`, { blocked: true });

  const page = await openAs('olga', { path: `/m/${chatId}` });
  await expect(page.getByText('Вы заблокировали этого пользователя.')).toBeVisible();
  // The notice is awaited first. Before the chat has loaded, a missing text field would prove
  // nothing.
  await expect(composer(page)).toHaveCount(0);
  await button(page, 'Разблокировать').click();
  await expect(composer(page)).toBeVisible();
});
