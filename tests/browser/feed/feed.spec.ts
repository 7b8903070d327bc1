/** Posts of open channels. */

import type { Page } from '@playwright/test';
import { expect, test } from '../support/fixtures.ts';

const posts = (page: Page) => page.locator('[data-feed-post]');
/**
 * The text is matched as a part of the post and without regard to case, so a distinctive piece is
 * enough. The locator searches the page again on each use, which is why it still works after the
 * page has left the feed and come back.
 */
const post = (page: Page, text: string) => posts(page).filter({ hasText: text });

/**
 * Needs a page that shows the navigation. It waits for a first post, so callers can act on posts
 * without a wait of their own.
 */
async function openFeed(page: Page) {
  await page.getByRole('navigation').getByRole('button', { name: 'Лента' }).click();
  await expect(posts(page).first()).toBeVisible();
}

test('after a visit to its channel, the feed is at the same post, with the same interests', async ({ openAs }) => {
  const page = await openAs('olshansky');
  await openFeed(page);
  const recipe = post(page, 'Пять пород для столешницы');
  // The wheel turns whatever lies under the pointer, so the pointer has to be over the feed first.
  await posts(page).first().hover();
  // One attempt scrolls by 700 pixels and looks for 200 ms; toPass repeats both until the post is
  // there. Without the short timeout, a miss would use up a full wait before the next scroll.
  await expect(async () => {
    await page.mouse.wheel(0, 700);
    await expect(recipe).toBeVisible({ timeout: 200 });
  }).toPass();
  await recipe.getByRole('button', { name: 'Показать всё...' }).click();
  await expect(recipe).toContainText('Сок всё равно вытирайте сразу');
  // The later check compares distances from the top of the viewport, so the card is brought to a
  // definite place before it is measured.
  await recipe.evaluate((card) => card.scrollIntoView({ block: 'center' }));
  const place = await recipe.boundingBox();
  // The search opens from any place in the feed.
  await page.getByRole('button', { name: 'Поиск и фильтры' }).click();
  await expect(page.getByLabel('Поиск в загруженных публикациях')).toBeInViewport();
  await page.getByRole('button', { name: 'Поиск и фильтры' }).click();

  // Counting starts after the feed has loaded, so what is counted comes from the visit to the
  // channel and the return. The path is compared without its query.
  let requests = 0;
  page.on('request', (request) => {
    if (new URL(request.url()).pathname.endsWith('/feed')) requests += 1;
  });
  await recipe.getByRole('button', { name: 'Открыть канал Дом и дерево' }).click();
  await expect(page.getByRole('button', { name: 'Подписаться' })).toBeVisible();
  await page.goBack();
  // This button replaced "Показать всё..." when the post was expanded, so the post must have
  // stayed expanded. The wait also makes sure that the card is back before it is measured.
  await expect(recipe.getByRole('button', { name: 'Скрыть' })).toBeVisible();
  // A card that was at 310 may come back at 312, but not at 313.
  expect(Math.abs(((await recipe.boundingBox())?.y ?? 0) - (place?.y ?? 0))).toBeLessThan(3);
  expect(requests).toBe(0);

  const interests = page.getByLabel('Мои интересы');
  await page.getByRole('button', { name: 'Поиск и фильтры' }).click();
  // The interests are typed but not applied, so it is a draft that has to survive the visit.
  await interests.fill('столы, сад');
  await recipe.getByRole('button', { name: 'Открыть канал Дом и дерево' }).click();
  await expect(page.getByRole('button', { name: 'Подписаться' })).toBeVisible();
  await page.goBack();
  await page.getByRole('button', { name: 'Поиск и фильтры' }).click();
  await expect(interests).toHaveValue('столы, сад');
});

test('posts can be filtered, searched, forwarded and hidden for good', async ({ openAs, service }) => {
  // An interest that the user adds before the stored ones have loaded is added to them.
  await service.as('anna', 'PUT /feed/interests', { topics: ['птицы'], demographicsEnabled: true });
  // The stored interests come four seconds late, which leaves time to type before they arrive. The
  // delay must be set before the page opens and asks for them.
  await service.disturb({ path: '^/feed/interests', delayMs: 4000 });
  const page = await openAs('anna');
  // Waiting starts before the feed opens, because a response that came earlier would be missed.
  const known = page.waitForResponse((response) => response.url().endsWith('/feed/interests'));
  await openFeed(page);
  await page.getByRole('button', { name: 'Поиск и фильтры' }).click();
  const interests = page.getByLabel('Мои интересы');
  await interests.fill('#Пироги');
  await known;
  await page.getByLabel('Подписчиков от').fill('60');
  // What was typed stays in front and keeps its spelling; the stored "птицы" is added behind it.
  await expect(interests).toHaveValue('#Пироги, птицы');
  const apply = page.getByRole('button', { name: 'Применить' });
  // Saving takes a second, so the next correction falls into the time when the first save is still
  // under way.
  await service.disturb({ path: '^/feed/interests', method: 'PUT', delayMs: 1000 });
  await apply.click();
  // What is corrected meanwhile can be saved, too.
  await interests.fill('#Пироги, птицы, лес');
  await expect(apply).toBeEnabled();
  await apply.click();
  await expect(page.getByRole('region', { name: 'Фильтры ленты' })).toHaveCount(0);
  await expect(post(page, 'серая цапля')).toBeVisible();
  await expect(post(page, 'Капуста, яйцо, укроп')).toHaveCount(0);
  // The service holds the topics without the hash sign and in lower case: "#Пироги, птицы, лес"
  // has become "пироги", "птицы" and "лес".
  expect(await service.as('anna', 'GET /feed/interests')).toMatchObject({ topics: ['пироги', 'птицы', 'лес'] });

  await page.getByRole('button', { name: 'Поиск и фильтры' }).click();
  // The capitals show that the search ignores case, since the post says "серая цапля".
  await page.getByLabel('Поиск в загруженных публикациях').fill('ЦАПЛЯ');
  await expect(posts(page)).toHaveCount(1);
  await posts(page).click({ button: 'right', position: { x: 200, y: 30 } });
  await page.getByRole('menuitem', { name: 'Переслать пост' }).click();
  // The wait and the press start together; a wait that began after the press could miss a quick
  // reply.
  const [sent] = await Promise.all([
    page.waitForResponse((response) => response.url().endsWith('/messages/forward')),
    page.getByRole('dialog', { name: 'Переслать сообщение' }).getByRole('button', { name: 'Лев Ольшанский' }).click(),
  ]);
  expect(sent.ok()).toBe(true);
  await page.keyboard.press('Escape');

  await posts(page).getByRole('button', { name: 'Действия с постом' }).first().click();
  await page.getByRole('menuitem', { name: 'Скрыть из ленты' }).click();
  await page.getByRole('dialog').getByRole('button', { name: 'Скрыть' }).click();
  // The search still asks for the heron, so hiding its one match leaves the message for an empty
  // result.
  await expect(page.getByText('В загруженных публикациях ничего не найдено.')).toBeVisible();
  await page.getByLabel('Поиск в загруженных публикациях').fill('');
  await page.getByRole('button', { name: 'Популярное' }).click();
  // A count of zero would also be true of a list that has not loaded, so a first post is awaited
  // before the heron is looked for.
  await expect(posts(page).first()).toBeVisible();
  await expect(post(page, 'серая цапля')).toHaveCount(0);
});

test('a poll in the feed shows the user’s vote, and a hashtag finds its posts', async ({ openAs, service }) => {
  const { chats } = (await service.as('vera', 'GET /chats')) as { chats: { id: number; type: string }[] };
  const channel = chats.find(({ type }) => type === 'channel');
  const poll = { question: 'Где поставить скамейки?', options: ['У пристани', 'В сквере'] };
  await service.as('vera', `POST /chats/${channel?.id}/polls`, poll);
  await service.as('vera', `POST /chats/${channel?.id}/messages`, { body: 'Красим сами #скамейки' });
  const page = await openAs('marina');
  await openFeed(page);
  const option = post(page, poll.question).getByRole('button', { name: 'В сквере' });
  await option.click();
  // The label and the share stand side by side without a space. The poll is new, so this single
  // vote makes 100%.
  await expect(option).toHaveText('В сквере100%');
  await expect(option).toBeEnabled();

  await page.getByRole('navigation').getByRole('button', { name: 'Контакты' }).click();
  await openFeed(page);
  await expect(option).toHaveAttribute('aria-pressed', 'true');

  await post(page, poll.question).getByRole('button', { name: 'Открыть канал' }).click();
  // The vote is changed in the channel, so the feed has to take over a change that was made
  // outside it: after the return, "В сквере" is no longer pressed.
  await page.locator('main').getByRole('button', { name: 'У пристани' }).click();
  await expect(page.locator('main').getByRole('button', { name: 'У пристани 100%' })).toBeEnabled();
  await page.goBack();
  await expect(option).toHaveAttribute('aria-pressed', 'false');

  await page.getByRole('link', { name: '#скамейки' }).click();
  await expect(posts(page)).toHaveCount(1);
});

test('a vote from the phone stays when the user presses the same answer in the feed', async ({ openAs, service }) => {
  const { chats } = (await service.as('vera', 'GET /chats')) as { chats: { id: number; type: string }[] };
  const channel = chats.find(({ type }) => type === 'channel');
  // Returns the ids of the poll and its options, so that a vote can be sent straight to the
  // service, past the open page.
  const ask = async (question: string) => {
    const options = ['У пристани', 'В сквере'];
    const { message } = await service.as('vera', `POST /chats/${channel?.id}/polls`, { question, options });
    return (message as { poll: { id: number; options: { id: number }[] } }).poll;
  };
  const [heard, missed] = [await ask('Где скамейки?'), await ask('Где фонари?')];
  // The second option is "В сквере", the same answer that is looked up and pressed in the feed
  // below.
  const vote = ({ id, options }: typeof heard) =>
    service.as('marina', `POST /polls/${id}/votes`, { optionIds: [options[1]?.id] });
  const page = await openAs('marina');
  await openFeed(page);
  const answer = (question: string) => post(page, question).getByRole('button', { name: 'В сквере' });
  await expect(answer('Где фонари?')).toBeVisible();

  await vote(heard);
  await expect(answer('Где скамейки?')).toHaveAttribute('aria-pressed', 'true');

  // The network goes first, so that the page cannot open a new socket after the old one is
  // dropped. The vote that follows is therefore unknown to the page.
  await page.context().setOffline(true);
  await service.dropSockets('marina');
  await vote(missed);
  await page.context().setOffline(false);
  // The page must still show the answer as not chosen; otherwise the press below would not be the
  // case that is tested.
  await expect(answer('Где фонари?')).toHaveAttribute('aria-pressed', 'false');
  await answer('Где фонари?').click();
  // Waits until the press has been dealt with. The share must then still be 100%: the press has
  // not taken back the vote that the service already held.
  await expect(answer('Где фонари?')).toHaveAttribute('aria-disabled', 'false');
  await expect(answer('Где фонари?')).toHaveText('В сквере100%');
});
