/**
 * A page belongs to one person. What it still does when somebody else signs in, in another tab or on the same phone,
 * must not happen in the next person's name.
 */

import type { BrowserContext, Page } from '@playwright/test';
import { app, button, editor, openChat } from '../support/app-parts.ts';
import { openAlertForm } from '../support/alert-form.ts';
import { expect, test } from '../support/fixtures.ts';
import type { ServiceControl } from '../support/service-control.ts';

const PHOTO = 'service/demo/files/photos/heron.webp';

/**
 * Gives the browser a permission and a fixed position, so that sharing a place neither asks nor
 * depends on the machine.
 */
async function stand(page: Page): Promise<void> {
  await page.context().grantPermissions(['geolocation']);
  await page.context().setGeolocation({ latitude: 59.93, longitude: 30.33 });
}

/** Anna has no chat with Тимур. */
const seesIgorsChats = (page: Page) => expect(page.locator('.list-pane')).toContainText('Тимур Рахманов');

/**
 * The request shares its cookies with all tabs of the context. So the user changes under the open
 * tabs, and none of them has taken part in it.
 */
const signInAs = async (context: BrowserContext, login: string): Promise<void> =>
  void (await context.request.post('/__control/sign-in', { data: { login } }));

/** What every page does for its own user when it starts. The profile gets the key for secret chats. */
const OWN_START = /^(?:POST \/(?:client|onboarding|push|chats\/messages\/bulk)|PATCH \/profile$|PUT \/settings$)/;

interface LongAction {
  /** The path of the first request. It is held until somebody else has signed in. */
  held?: string;
  /**
   * `letGo` resolves once the next user is signed in. An action needs it when it is held inside
   * the page and not by the service.
   */
  begin: (page: Page, service: ServiceControl, letGo: Promise<void>) => Promise<void>;
}

/**
 * Things that take a while. Each begins in a tab of Anna and is held at its first step; the next step would be sent in
 * the name of the person who signs in meanwhile. A new long action is one line more.
 */
const LONG_ACTIONS: Record<string, LongAction> = {
  'a photo in a message': {
    held: '^/(?:parts|upload)',
    begin: async (page) => {
      await openChat(page, 'Лев Ольшанский');
      await button(page, 'Прикрепить').click();
      await page.locator('input[type=file]').last().setInputFiles(PHOTO);
      await editor(page).fill('Фото от Анны');
      await editor(page).press('Enter');
    },
  },
  'a story': {
    held: '^/(?:parts|upload)',
    begin: async (page) => {
      await page.getByRole('button', { name: 'Меню', description: 'Ещё' }).click();
      await page.getByText('Создать историю').click();
      const composer = page.getByRole('dialog', { name: 'Новая история' });
      await composer.getByLabel('Подпись').fill('История Анны');
      await composer.getByLabel('Файлы').setInputFiles(PHOTO);
      await composer.getByRole('button', { name: /^Опубликовать/ }).click();
    },
  },
  'a second reaction behind a slow one': {
    held: '/reactions?$|/react',
    // The answer to the first double click is still held when the second one comes, so the second
    // reaction has to wait in the page.
    begin: async (page) => {
      await openChat(page, 'Лев Ольшанский');
      const message = page.getByRole('article').last();
      await message.dblclick({ position: { x: 5, y: 5 } });
      await page.waitForTimeout(400);
      await message.dblclick({ position: { x: 5, y: 5 } });
    },
  },
  'a second setting behind a slow one': {
    // There is no `held` here, because the settings must open undisturbed first. The delay begins
    // just before the switches are pressed, and it applies to Anna alone.
    begin: async (page, service) => {
      await button(page, 'Настройки').click();
      await page.locator('.list-pane').getByRole('button', { name: /^Чаты/ }).click();
      await page.getByRole('switch').first().waitFor();
      await service.disturb({ login: 'anna', method: 'PUT', path: '^/settings$', delayMs: 100_000, times: 3 });
      // The first change is held by the service, so the later ones pile up behind it.
      for (const box of await page.getByRole('switch').all()) await box.click();
    },
  },
  'a photo whose code is still loading': {
    begin: async (page, _service, letGo) => {
      // Each script is fetched and searched. The one that contains "queue:message" waits for the
      // next user; the others pass at once.
      await page.route('**/assets/*.js', async (route) => {
        try {
          const response = await route.fetch();
          if ((await response.text()).includes('queue:message')) await letGo;
          await route.fulfill({ response });
        } catch {
          // The page is gone.
        }
      });
      // The scripts must be requested again, or they would not go through the route above.
      await page.reload();
      await openChat(page, 'Лев Ольшанский');
      await button(page, 'Прикрепить').click();
      await page.locator('input[type=file]').last().setInputFiles(PHOTO);
      await editor(page).fill('Фото от Анны');
      await editor(page).press('Enter');
    },
  },
  'a poll to a new person': {
    held: '^/chats/private$',
    // The first request creates the private chat. The poll can only follow it, so it would be the
    // step that is sent in the wrong name.
    begin: async (page, service) => {
      await page.goto(`/m/peer:${await service.idOf('nina')}`);
      await button(page, 'Прикрепить').click();
      await button(page, 'Опрос').click();
      const dialog = page.getByRole('dialog', { name: 'Новый опрос' });
      await dialog.getByRole('textbox', { name: 'Вопрос' }).fill('От Анны');
      await dialog.getByRole('textbox', { name: 'Ответ 1' }).fill('Да');
      // Enter leads on from the first answer, and the next word is typed without choosing a field.
      await page.keyboard.press('Enter');
      await page.keyboard.type('Нет');
      await dialog.getByRole('button', { name: 'Создать' }).click();
    },
  },
  'a live position': {
    held: '/messages$',
    begin: async (page) => {
      await openChat(page, 'Лев Ольшанский');
      await stand(page);
      await button(page, 'Прикрепить').click();
      await button(page, 'Место').click();
      await page.getByRole('checkbox', { name: 'Онлайн-геолокация' }).check();
      await button(page, '1 час').click();
      await page.getByRole('button', { name: 'Начать передачу геопозиции' }).click();
    },
  },
  'a call for help that looks for the position': {
    begin: async (page, service, letGo) => {
      await service.as('olga', 'PUT /privacy', { emergencyAlertsVisibility: 'everyone' });
      await stand(page);
      // Gives the page a function that waits for a promise of the test, which lives outside the
      // browser.
      await page.exposeFunction('waitForTest', () => letGo);
      await page.evaluate(() => {
        const { waitForTest } = window as unknown as { waitForTest: () => Promise<void> };
        // The browser's own method fails when it is called without its object, so it is bound
        // before it is replaced.
        const find = navigator.geolocation.getCurrentPosition.bind(navigator.geolocation);
        navigator.geolocation.getCurrentPosition = (...wish) => void waitForTest().then(() => find(...wish));
      });
      const { send } = await openAlertForm(page, service, 'olga');
      await send.click();
    },
  },
  'a page that is just starting': {
    held: '^/me$',
    // With "commit" the reload returns as soon as the document begins to arrive. The test thus
    // goes on while the page still waits for its first answer.
    begin: async (page) => void (await page.reload({ waitUntil: 'commit' })),
  },
};

for (const [name, { held, begin }] of Object.entries(LONG_ACTIONS)) {
  // The order matters: Anna begins and is held, Igor signs in and opens his own tab, and only then
  // is everything released. After that, the service is asked what was changed in Igor's name.
  test(`${name} is never continued by the next user`, async ({ openAs, service }) => {
    const page = await openAs('anna');
    const context = page.context();
    await expect(app(page)).toBeVisible();
    // The delay is bound to Anna's login, so the same requests of Igor are not held.
    if (held) await service.disturb({ login: 'anna', path: held, delayMs: 100_000, times: 3 });
    let letGo = () => {};
    // A promise runs its function at once, so `letGo` is already the real one when `begin` starts.
    await begin(page, service, new Promise((resolve) => (letGo = resolve)));
    await page.waitForTimeout(1000); // The first request is on its way.

    await signInAs(context, 'igor');
    const igor = await context.newPage();
    await igor.goto('/m');
    await expect(app(igor)).toBeVisible();
    // There are two kinds of hold to release: the one inside the page, and then the delayed
    // answers of the service.
    letGo();
    await service.letGo();
    // Nobody reloads Anna's tab. It has to find out by itself that it now belongs to Igor.
    await seesIgorsChats(page);
    // That nothing is sent cannot be waited for, so a wrong request gets three seconds to show up.
    await page.waitForTimeout(3000);
    // What a page sends for its own user at the start is left out. "PATCH /profile" is dropped,
    // for example, while "POST /chats/private" would remain and fail the test.
    expect((await service.changesBy('igor')).filter((change) => !OWN_START.test(change))).toEqual([]);
  });
}

test('whoever signs in on another site sends nothing that the former user begins on returning', async ({
  openAs,
  service,
}) => {
  const page = await openAs('anna');
  await openChat(page, 'Лев Ольшанский');
  await button(page, 'Прикрепить').click();
  await page.locator('input[type=file]').last().setInputFiles(PHOTO);
  await editor(page).fill('Фото от Анны');
  await page.waitForTimeout(1000); // Until the page has its connection, and is sure of its user.
  await signInAs(page.context(), 'igor');
  // The answer to who is signed in takes 1.5 seconds, so that Enter is pressed while the page does
  // not know it yet.
  await service.disturb({ path: '^/me$', delayMs: 1500 });
  // Stands for the return to the tab, on which the page asks for its user again.
  await page.evaluate(() => window.dispatchEvent(new Event('focus')));
  await editor(page).press('Enter');
  await seesIgorsChats(page);
  expect((await service.changesBy('igor')).filter((change) => !OWN_START.test(change))).toEqual([]);
});

test('a text and a photo that were under way wait for their writer, who was never asked anything', async ({
  openAs,
  service,
}) => {
  const page = await openAs('anna');
  const context = page.context();
  const questions: string[] = [];
  // Once there is a listener, each dialog must be answered, or the page would stand still. Its
  // kind is noted, and the list must stay empty.
  page.on('dialog', (dialog) => {
    questions.push(dialog.type());
    void dialog.accept();
  });
  await service.disturb({ path: '^/(?:parts|upload)', delayMs: 30_000, times: 9 });
  // This action does not use the promise, so one that is already resolved will do. The upload is
  // held by the delay above.
  await LONG_ACTIONS['a photo in a message']?.begin(page, service, Promise.resolve());
  await openChat(page, 'Поход на Ладогу');
  const igor = await context.newPage();
  await signInAs(context, 'igor');
  // Typed when the session is already Igor's but the tab still shows Anna's chat.
  await editor(page).fill('Написано в последний миг');
  await igor.goto('/m');
  await seesIgorsChats(page);
  expect(questions).toEqual([]);

  await service.calm();
  await igor.close();
  await signInAs(context, 'anna');
  await page.goto('/m');
  await openChat(page, 'Поход на Ладогу');
  await expect(editor(page)).toHaveValue('Написано в последний миг');
  await openChat(page, 'Лев Ольшанский');
  await page.getByRole('log').getByRole('button', { name: 'Повторить' }).click();
  // Looks from the side of the receiver, so a message that only seems to be sent on Anna's page
  // does not count.
  const arrived = async () => JSON.stringify(await service.as('olshansky', 'GET /chats?limit=50'));
  await expect.poll(arrived).toContain('Фото от Анны');
});

test('the tabs of a former user each begin anew once, and then all keep still', async ({ openAs, service }) => {
  const first = await openAs('anna');
  const context = first.context();
  const tabs = [first, await context.newPage(), await context.newPage()];
  for (const tab of tabs.slice(1)) await tab.goto('/m');
  for (const tab of tabs) await expect(app(tab)).toBeVisible();
  const loads = new Map<Page, number>();
  // Counting begins after the tabs have loaded, so for them only a load caused by the change of
  // user is counted.
  context.on('request', (request) => {
    if (!request.isNavigationRequest()) return;
    const page = request.frame().page();
    loads.set(page, (loads.get(page) ?? 0) + 1);
  });
  // Different delays make the tabs learn of the new user at different moments, in an order unlike
  // that in which they were opened.
  for (const delayMs of [3000, 100, 1500, 700]) await service.disturb({ path: '^/me$', delayMs });
  await signInAs(context, 'igor');
  const igor = await context.newPage();
  await igor.goto('/m');
  for (const tab of [...tabs, igor]) await seesIgorsChats(tab);
  // Tabs that kept setting each other off would load again within these 20 seconds.
  await igor.waitForTimeout(20_000);
  // One renewed load for each of Anna's three tabs, and the single first load of Igor's.
  expect([...tabs, igor].map((tab) => loads.get(tab))).toEqual([1, 1, 1, 1]);
});

test('tabs to which the user returns at once need not wait for each other', async ({ openAs, service }) => {
  const first = await openAs('anna');
  const tabs = [first];
  while (tabs.length < 5) tabs.push(await first.context().newPage());
  for (const tab of tabs.slice(1)) await tab.goto('/m');
  for (const tab of tabs) await expect(app(tab)).toBeVisible();
  await first.waitForTimeout(1500); // Each tab is sure of its user.
  await service.disturb({ path: '^/me$', delayMs: 3000, times: 99 });
  const started = Date.now();
  // The waiting begins before the events are sent, so no answer can be missed.
  const answers = tabs.map((tab) => tab.waitForResponse('**/api/chat/me'));
  for (const tab of tabs) await tab.evaluate(() => window.dispatchEvent(new Event('focus')));
  await Promise.all(answers);
  // Five questions one after another would take 5 × 3 = 15 seconds, and all at once about 3. The
  // limit of 9 lies between the two.
  expect(Date.now() - started).toBeLessThan(9000);
});

test('a page that ends late leaves the next user what is theirs', async ({ openAs }) => {
  const page = await openAs('anna');
  await expect(app(page)).toBeVisible();
  let letGo = () => {};
  const isLate = new Promise<void>((resolve) => (letGo = resolve));
  // The route belongs to this page alone. Igor's tab gets its answer at once, while Anna's learns
  // of the change only after `letGo`.
  await page.route('**/api/chat/me', async (route) => {
    await isLate;
    await route.continue();
  });
  await page.evaluate(() => localStorage.setItem('chat-recent-emoji', 'Анны'));
  await signInAs(page.context(), 'igor');
  const igor = await page.context().newPage();
  await igor.goto('/m');
  await seesIgorsChats(igor);
  const readRecent = () => igor.evaluate(() => localStorage.getItem('chat-recent-emoji'));
  // Igor's page has removed what Anna left, although her own page has not ended yet.
  expect(await readRecent()).toBeNull();
  await igor.evaluate(() => localStorage.setItem('chat-recent-emoji', 'Игоря'));
  letGo();
  await seesIgorsChats(page);
  // When Anna's page ends at last, it must not clear the same key again, since the value is now
  // Igor's.
  expect(await readRecent()).toBe('Игоря');
});

test('whoever comes from the sign-in page while the service fails does not meet the former user', async ({
  openAs,
  service,
}) => {
  const page = await openAs('anna');
  await expect(app(page)).toBeVisible();
  const other = await page.context().newPage();
  await other.goto('/m');
  await expect(app(other)).toBeVisible();
  await page.goto('/login');
  await button(page, 'Войти').click();
  await expect(page.getByRole('button', { name: '@igor' })).toBeVisible();
  await page.waitForTimeout(500); // The other tab makes sure of its user.
  // Begins only after the other tab has its answer. From now on nobody can learn who is signed in,
  // until `calm`.
  await service.disturb({ path: '^/me$', status: 502, times: 99 });
  await page.getByRole('button', { name: '@igor' }).click();
  // The page must admit that it does not know its user, and must not fall back on Anna's chats.
  await expect(page.getByRole('alert')).toContainText('Нет связи с сервером');
  await service.calm();
  await seesIgorsChats(page);
});

test('a page of somebody who has signed out is of use again when the browser brings it back', async ({ openAs }) => {
  const page = await openAs('anna');
  // The page stays, as browsers keep it for the way back.
  await page.route('**/identity/**', (route) => route.fulfill({ status: 204 }));
  await button(page, 'Настройки').click();
  await page.getByRole('button', { name: /^Аккаунт/ }).click();
  await page.getByRole('button', { name: /^Выйти/ }).click();
  // Set up before the press, because the request may leave before the next line runs.
  const isLeft = page.waitForRequest('**/identity/**');
  await button(page, 'Выйти').last().click();
  await isLeft;
  // `persisted` tells the page that the browser has brought it back from memory without loading
  // it, so its old state is still there.
  await page.evaluate(() => window.dispatchEvent(new PageTransitionEvent('pageshow', { persisted: true })));
  await expect(button(page, 'Войти')).toBeVisible();
});

test('signing out in one tab and in again brings the other tabs back', async ({ openAs }) => {
  const page = await openAs('anna');
  const others = [await page.context().newPage(), await page.context().newPage()];
  for (const tab of others) await tab.goto('/m');
  for (const tab of others) await expect(app(tab)).toBeVisible();
  await button(page, 'Настройки').click();
  await page.getByRole('button', { name: /^Аккаунт/ }).click();
  await page.getByRole('button', { name: /^Выйти/ }).click();
  await button(page, 'Выйти').last().click();
  // The other tabs are not touched in this test. They have to follow both the sign-out and the
  // sign-in by themselves.
  for (const tab of others) await expect(button(tab, 'Войти')).toBeVisible();
  await page.getByRole('button', { name: '@anna' }).click();
  for (const tab of [page, ...others]) await expect(app(tab)).toBeVisible();
});

test('a press of "Войти" in another tab only covers what the user is writing', async ({ openAs, service }) => {
  const page = await openAs('anna');
  await openChat(page, 'Лев Ольшанский');
  await button(page, 'Прикрепить').click();
  await button(page, 'Опрос').click();
  const question = page.getByRole('dialog', { name: 'Новый опрос' }).getByRole('textbox', { name: 'Вопрос' });
  await question.fill('Куда пойд');
  await page.waitForTimeout(1000);

  const other = await page.context().newPage();
  await other.goto('/login');
  // Holds the answer, so that the page stays covered while the next keys are pressed.
  await service.disturb({ path: '^/me$', delayMs: 30_000 });
  await button(other, 'Войти').click();
  await expect(page.getByText('Проверяем…')).toBeVisible();
  await page.keyboard.type('Чужое');
  await service.letGo();
  await expect(page.getByText('Проверяем…')).toHaveCount(0);
  // Typed without a click, so the cover must give the focus back to the field. "Куда пойд" and
  // "ём?" make up the whole question, and "Чужое" must be lost.
  await page.keyboard.type('ём?');
  await expect(question).toHaveValue('Куда пойдём?');
});

for (const { trouble, fault } of [
  { trouble: '502', fault: { status: 502 } },
  { trouble: '429', fault: { status: 429 } },
  { trouble: 'nothing', fault: { delayMs: 30_000 } },
  { trouble: 'after two seconds', fault: { delayMs: 2000 } },
]) {
  test(`while the service answers ${trouble} to the question who is there, the user goes on calmly`, async ({
    openAs,
    service,
  }) => {
    const page = await openAs('anna');
    await openChat(page, 'Лев Ольшанский');
    await page.waitForTimeout(1000); // Until the chats are stored.
    // The fault has to outlast the whole test, so it is set for far more requests than are
    // expected.
    await service.disturb({ path: '^/me$', times: 999, ...fault });
    let requests = 0;
    page.on('request', (request) => {
      if (request.url().includes('/api/')) requests += 1;
    });
    await page.reload();
    await expect(editor(page)).toBeVisible();
    const started = Date.now();
    await page.evaluate(() => {
      const counted = { changes: 0 };
      Object.assign(window, { counted });
      // Counts a change only when `.app-root` is missing at that moment. A screen that replaces
      // the app even briefly is noticed, which a look at the end would miss.
      new MutationObserver(() => document.querySelector('.app-root') ?? (counted.changes += 1)).observe(document.body, {
        childList: true,
        subtree: true,
      });
    });
    await editor(page).fill('Пишу дальше');
    await editor(page).press('Enter');
    await expect(page.getByRole('article').last()).toContainText('Пишу дальше');
    // Fills up the time since `started` to 20 seconds, however long the typing took.
    await page.waitForTimeout(20_000 - (Date.now() - started));
    expect(await page.evaluate(() => (window as unknown as { counted: { changes: number } }).counted.changes)).toBe(0);
    // Trying again is allowed, but not without pause: 40 requests in 20 seconds would be two each
    // second.
    expect(requests).toBeLessThan(40);

    await service.calm();
    const arrived = async () => JSON.stringify(await service.as('olshansky', 'GET /chats?limit=50'));
    const retry = page.getByRole('log').getByRole('button', { name: 'Повторить' });
    // The message may go out by itself or may need a press, so both ways are tried until it has
    // arrived.
    await expect(async () => {
      if (await retry.isVisible()) await retry.click();
      expect(await arrived()).toContain('Пишу дальше');
    }).toPass();
  });
}
