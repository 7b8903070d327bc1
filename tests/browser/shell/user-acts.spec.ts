/** What the app takes a press for, and whose the keys are, while the service or the line is slow. */

import type { Locator, Page } from '@playwright/test';
import { findBrowser } from '../../../scripts/lib/find-browser.ts';
import { record, writeRecords } from '../conversation/message-log.ts';
import { article, button, editor, row } from '../support/app-parts.ts';
import { FAKE_DEVICES } from '../support/call-senses.ts';
import { expect, test } from '../support/fixtures.ts';

// Playwright accepts `launchOptions` at the top level of a file but not inside a group, because
// they need a browser of their own. The tests below that record a voice or make a call use the
// devices set here.
test.use({ launchOptions: { executablePath: findBrowser(), args: FAKE_DEVICES } });

test('a notice about the open chat is pressed away without disturbing its reader', async ({ openAs, service }) => {
  const { chat } = await service.as('anna', 'POST /chats/channel', { title: 'Прибой', description: '' });
  const id = String((chat as { id: number }).id);
  await writeRecords(service, 'anna', id, [1, 40]);
  const page = await openAs('anna', { path: `/m/${id}` });
  await expect(record(page, 40)).toBeInViewport();

  // Each pair starts something the reader may be doing and then checks that it was not ended. For
  // the recording, the check is the press that cancels it: the button is there only while the
  // recording goes on, and the press also clears the way for the next round.
  const occupations: [begin: () => Promise<void>, isGoingOn: () => Promise<void>][] = [
    [() => record(page, 10).scrollIntoViewIfNeeded(), () => expect(record(page, 10)).toBeInViewport()],
    [() => button(page, 'Записать голос').click(), () => button(page, 'Отменить запись').click()],
    [
      async () => {
        await record(page, 39).getByRole('button', { name: 'комментари' }).click();
        await editor(page).fill('Начато');
      },
      () => expect(editor(page)).toHaveValue('Начато'),
    ],
  ];
  for (const [begin, isGoingOn] of occupations) {
    // The refusal takes two seconds, which leaves time for `begin` before the notice appears. The
    // press on the notice may wait five seconds, well beyond that delay.
    await service.disturb({ method: 'POST', path: '/messages$', status: 400, message: 'Сейчас нельзя', delayMs: 2000 });
    await editor(page).fill('Не дойдёт');
    await editor(page).press('Enter');
    await begin();
    const notice = page.getByRole('button', { name: 'Сейчас нельзя' });
    await notice.click({ timeout: 5000 });
    await expect(notice).toHaveCount(0);
    // A wrong jump or a lost focus could follow the press with a delay, so the check waits for a
    // moment.
    await page.waitForTimeout(500);
    await isGoingOn();
  }
});

/** Holds back the code of a dialog. Returns a function that lets it come. */
async function holdCode(page: Page, name: string): Promise<() => void> {
  let letCome = () => {};
  // The function given to a promise runs at once, so `letCome` is already the one that resolves it
  // when it is returned below.
  const isAllowed = new Promise<void>((resolve) => (letCome = resolve));
  // This has to be in place before the dialog is first opened, since code that the page has loaded
  // is not requested again. Once the promise is resolved, later requests pass without waiting.
  await page.route(new RegExp(`/assets/${name}-.*js`), async (route) => {
    await isAllowed;
    await route.continue();
  });
  return letCome;
}

async function selectChat(page: Page, name: string): Promise<void> {
  await row(page, name).click({ button: 'right' });
  for (const entry of ['Ещё действия', 'Выбрать чат']) await page.getByRole('menuitem', { name: entry }).click();
  // The count must be 1, so this may be called only while no other chat is selected.
  await expect(page.getByText('Выбрано: 1')).toBeVisible();
}

test('what is typed for something that opens slowly is sent to nobody', async ({ openAs, service }) => {
  const page = await openAs('olshansky');
  await row(page, 'Анна Вересова').click();
  await expect(editor(page)).toBeFocused();
  const chatId = /\/m\/(\d+)/.exec(page.url())?.[1] ?? '';
  await service.as('anna', `POST /chats/${chatId}/messages`, { body: 'Спроси @vera' });
  const link = article(page, 'Спроси').getByRole('link');
  await expect(link).toBeVisible();
  const letCome = await holdCode(page, 'ForwardModal');
  const letAttach = await holdCode(page, 'AttachmentViews');
  const profile = page.getByRole('complementary', { name: /^Профиль/ });

  const openings: [begin: () => Promise<void>, end: () => Promise<void>][] = [
    [
      async () => {
        // A minute is longer than the test means to wait. The answer is held until `letGo`
        // releases it, so the typing below surely falls into the time before the profile opens.
        await service.disturb({ path: '^/handles', delayMs: 60_000 });
        await link.click();
      },
      async () => {
        await service.letGo();
        await expect(profile).toBeVisible();
        await page.keyboard.press('Escape');
        await expect(profile).toHaveCount(0);
      },
    ],
    [
      () => button(page, 'Прикрепить').click(),
      // The space has not pressed the button again, which would close the dialog.
      async () => {
        letAttach();
        await expect(page.getByRole('dialog')).toBeVisible();
        await page.keyboard.press('Escape');
        await expect(page.getByRole('dialog')).toHaveCount(0);
      },
    ],
    [
      async () => {
        await article(page, 'Спроси').hover();
        await article(page, 'Спроси').getByRole('button', { name: 'Переслать' }).click();
      },
      async () => {
        letCome();
        await expect(page.getByRole('dialog', { name: 'Переслать сообщение' })).toBeVisible();
      },
    ],
  ];
  for (const [begin, end] of openings) {
    await begin();
    // The space at the start would press a button that still had the focus, and Enter would send a
    // message if the words had landed in the editor. The editor is checked before `end`, while the
    // opening is still under way.
    await page.keyboard.type(' marina s');
    await page.keyboard.press('Enter');
    await expect(editor(page)).toHaveValue('');
    await end();
  }
  // An empty editor could also mean that the words were sent, so the service is asked which
  // changes this user has made.
  expect((await service.changesBy('olshansky')).filter((change) => change.endsWith('/messages'))).toEqual([]);
});

test('whoever presses something in passing writes on where they were', async ({ openAs, service }) => {
  // The page of anna stays open during the whole test, so the person who is called further below
  // has the app running.
  const anna = await openAs('anna');
  await expect(row(anna, 'Лев Ольшанский')).toBeVisible();
  const page = await openAs('olshansky');
  await row(page, 'Анна Вересова').click();
  await expect(editor(page)).toBeFocused();
  const address = page.url();
  const noisyId = await row(page, 'Мастерская «Ольха»').getAttribute('data-chat-id');
  const openMenu = async (target: Locator) => {
    await target.click({ button: 'right' });
    await expect(page.getByRole('menu')).toBeVisible();
  };
  const choose = (name: string) => page.getByRole('menuitem', { name }).click();

  // The ways run one after another on the same page, in the order written here, and their names
  // appear in the message of a failed check. A new way has to cope with what the earlier ones have
  // archived or deleted.
  const ways: Record<string, () => Promise<unknown>> = {
    'a chat is archived': async () => {
      await openMenu(row(page, 'Марина Снежина'));
      await choose('Архивировать');
    },
    'a chat is deleted': async () => {
      await openMenu(row(page, 'Тимур Рахманов'));
      await choose('Удалить чат');
      await page.getByRole('dialog').getByRole('button', { name: 'Удалить' }).click();
    },
    'the menu of a chat is closed': async () => {
      await openMenu(row(page, 'Город у реки'));
      await page.keyboard.press('Escape');
    },
    'the same, after a press on a button of the open chat that is gone': async () => {
      await page.getByRole('log').hover();
      await page.mouse.wheel(0, -600);
      // This button disappears once the log is at its end. The element pressed last is then no
      // longer in the page, and the focus cannot simply go back to it when the menu closes.
      await button(page, 'Прокрутить вниз').click();
      await expect(button(page, 'Прокрутить вниз')).toHaveCount(0);
      await openMenu(row(page, 'Город у реки'));
      await page.keyboard.press('Escape');
    },
    'chats are archived together, after another selection': async () => {
      await selectChat(page, 'Электрички');
      await button(page, 'Отмена').click();
      // The selection is cancelled once and made again, so that anything remembered from the first
      // one is out of date. The second chat is added by a plain press, which makes the `(2)` on
      // the button.
      await selectChat(page, 'Электрички');
      await row(page, 'Игорь Ладогин').click();
      await button(page, 'В архив (2)').click();
    },
    'a menu is opened by Ctrl and a press, as on a Mac': async () => {
      const chat = row(page, 'Город у реки');
      await page.keyboard.down('Control');
      await chat.hover();
      await page.mouse.down();
      // On a Mac, the menu event comes while the mouse button is still down. It is dispatched by
      // hand between `down` and `up`, so the release happens with the menu already open and must
      // not close it.
      await chat.dispatchEvent('contextmenu');
      await expect(page.getByRole('menu')).toBeVisible();
      await page.mouse.up();
      await page.keyboard.up('Control');
      await page.keyboard.press('Escape');
    },
    'the menu of a small button is closed': async () => {
      const message = article(page, 'Смотри, какой туман');
      await message.hover();
      await openMenu(message.getByRole('button', { name: 'Переслать' }));
      await page.keyboard.press('Escape');
    },
    'an announcement is hidden': async () => {
      const works = {
        id: '0d9f6c1e-0000-4000-8000-000000000003',
        revision: 1,
        service: 'chat',
        title: 'Работы',
        text: '',
      };
      await service.put('notices', 'works', { ...works, dismissible: true, position: 1, links: [] });
      await page.evaluate(() => dispatchEvent(new Event('focus')));
      await page.getByTitle('Скрыть уведомление').click();
    },
    'a call is made small': async () => {
      await button(page, 'Аудиозвонок').first().click();
      await page.getByRole('dialog').getByRole('button', { name: 'Аудиозвонок' }).click();
      await button(page, 'Свернуть звонок').click();
    },
    'a notice is pressed away in a browser that gives no focus to buttons': async () => {
      await page.evaluate(() =>
        addEventListener('mousedown', (event) => {
          // Imitates such a browser: the press takes the focus from the editor and gives it to
          // nothing else. Where the app has already prevented the default, the focus stays. The
          // listener remains in the page, so this way has to come last.
          if (!event.defaultPrevented) (document.activeElement as HTMLElement).blur();
          event.preventDefault();
        }),
      );
      // The more there is to read, the longer it stays.
      await service.notify('olshansky', { title: 'Новости', body: 'Паром снова ходит. '.repeat(8) });
      await page.getByTitle('Скрыть').filter({ hasText: 'Новости' }).click();
    },
  };
  for (const [way, press] of Object.entries(ways)) {
    // `fill` also focuses the editor, so each way starts from the same text and the same place.
    await editor(page).fill('Начато');
    await press();
    // News of others change the page while the user writes.
    for (const word of [' ab', ' cd', ' ef']) {
      await service.as('marina', `POST /chats/${noisyId}/messages`, { body: 'Ты тут' });
      // The keys go to whatever has the focus, not to the editor by name. If a way lost the focus,
      // or a message from marina took it between two words, letters would be missing from `Начато
      // ab cd ef`.
      await page.keyboard.type(word, { delay: 50 });
    }
    await expect(editor(page), way).toHaveValue('Начато ab cd ef');
    expect(page.url()).toBe(address);
  }
});

test('while chats are selected, Enter belongs to them, and sends nothing', async ({ openAs }) => {
  const page = await openAs('olshansky');
  await row(page, 'Анна Вересова').click();
  await editor(page).fill('Начато');
  await selectChat(page, 'Электрички');
  await page.keyboard.press('Enter');
  // Enter has ended the selection, and the draft of the open chat has been neither sent nor
  // changed.
  await expect(page.getByText('Выбрано: 1')).toHaveCount(0);
  await expect(editor(page)).toHaveValue('Начато');
});

test('a menu that was opened by mouse has a frame only once the keyboard is used', async ({ openAs }) => {
  const page = await openAs('olshansky');
  await row(page, 'Анна Вересова').click();
  await editor(page).pressSequentially('Начато');
  const focused = page.getByRole('menu').locator(':focus');
  // A letter leads to an item, too.
  for (const key of ['ArrowDown', 'z']) {
    await button(page, 'Отправить').click({ button: 'right' });
    // The item has the focus in both states; only its outline differs. Each round opens the menu
    // anew by mouse, so the frame from the round before must not carry over.
    await expect(focused).toHaveCSS('outline-style', 'none');
    await page.keyboard.press(key);
    await expect(focused).toHaveCSS('outline-style', 'solid');
    await page.keyboard.press('Escape');
  }
});

test('a dialog that comes late leaves the words to whoever has gone on writing', async ({ openAs }) => {
  const page = await openAs('olshansky');
  await row(page, 'Анна Вересова').click();
  await expect(editor(page)).toBeFocused();
  const letCome = await holdCode(page, 'ForwardModal');
  const message = page.getByRole('article').last();
  await message.hover();
  await message.getByRole('button', { name: 'Переслать' }).click();
  await editor(page).pressSequentially('Буду ');
  // The wait begins before the code is let go, because an answer that came earlier would be
  // missed.
  const loaded = page.waitForResponse(/ForwardModal-.*js/);
  letCome();
  // The answer has to arrive in full, and the page then gets 300 ms to run the code. Without that,
  // `ok` could be typed before the dialog had its chance to take the keys.
  await (await loaded).finished();
  await page.waitForTimeout(300);
  await page.keyboard.type('ok');
  await expect(editor(page)).toHaveValue('Буду ok');
  await expect(page.getByRole('dialog')).toHaveCount(0);
});

test('"back" ends what still opens, and leaves the chat below it open', async ({ openShellAs }) => {
  const { page, shell } = await openShellAs('olshansky');
  await row(page, 'Анна Вересова').click();
  for (const [name, part] of [
    ['Анна Вересова', 'ProfileScreen'],
    ['Прикрепить', 'AttachmentViews'],
  ] as const) {
    // With the code held back, "back" comes while nothing of the screen can be seen yet. The code
    // is let go only afterwards, so an opening that was not really ended would show itself within
    // the half second below.
    const letCome = await holdCode(page, part);
    await button(page, name).click();
    await shell.pressBack();
    letCome();
    await page.waitForTimeout(500);
    await expect(page.getByRole('complementary', { name: /^Профиль/ }).or(page.getByRole('dialog'))).toHaveCount(0);
    await expect(editor(page)).toBeVisible();
  }
});

test('what opens slowly still opens when the other person writes first in the open chat', async ({
  openAs,
  service,
}) => {
  const [pavelId, glebId] = await Promise.all([service.idOf('pavel'), service.idOf('gleb')]);
  // The address names the person, not a chat, because no chat between the two is open yet. Here
  // the page has to go on from this address to the chat that gleb creates.
  const page = await openAs('pavel', { path: `/m/peer:${glebId}` });
  await service.disturb({ path: '^/handles', delayMs: 60_000 });
  await editor(page).fill('Спрошу у @vera');
  // Holds back the creation of the chat for pavel alone. The same request by gleb goes through, so
  // his chat and his message arrive while both the sending and the link of pavel are still
  // waiting.
  await service.disturb({ method: 'POST', path: '/chats/private$', login: 'pavel', delayMs: 60_000 });
  await editor(page).press('Enter');
  await article(page, 'Спрошу').getByRole('link').click();
  const { chat } = await service.as('gleb', 'POST /chats/private', { userId: Number(pavelId) });
  await service.as('gleb', `POST /chats/${(chat as { id: number }).id}/messages`, { body: 'Лодку берёте?' });
  await expect(article(page, 'Лодку берёте?')).toBeVisible();
  await service.letGo();
  await expect(page.getByRole('complementary', { name: /^Профиль/ })).toBeVisible();
});

test('a link opens with its first answer, however often it is pressed meanwhile', async ({ openAs, service }) => {
  const { chat } = await service.as('vera', 'POST /chats/channel', {
    title: 'Прибой',
    login: 'priboy',
    description: '',
  });
  const page = await openAs('olshansky');
  await row(page, 'Анна Вересова').click();
  await expect(editor(page)).toBeFocused();
  const chatId = /\/m\/(\d+)/.exec(page.url())?.[1] ?? '';
  await service.as('anna', `POST /chats/${chatId}/messages`, { body: `Смотри: ${service.url}/c/priboy` });
  // An answer takes 700 ms, while the presses follow each other after 200 ms and at most 300 ms of
  // trying. If a press threw away the request before it, the chat would not open as long as the
  // pressing went on.
  await service.disturb({ path: '^/(?:handles|chats|public)', delayMs: 700, times: 1e9 });
  const link = article(page, 'Смотри').getByRole('link');
  const address = `/m/${(chat as { id: number }).id}`;
  for (let presses = 0; presses < 20 && !page.url().endsWith(address); presses += 1) {
    // A press may find the link gone because the chat has just opened. That is no failure, and the
    // condition of the loop then ends it.
    await link.click({ timeout: 300 }).catch(() => {});
    await page.waitForTimeout(200);
  }
  expect(page.url()).toContain(address);
});

test('whoever leaves a chat that was opened by mouse goes on among the chats by the arrows', async ({ openAs }) => {
  const page = await openAs('olshansky');
  await row(page, 'Анна Вересова').click();
  await expect(editor(page)).toBeFocused();
  await page.keyboard.press('Escape');
  await expect(row(page, 'Анна Вересова')).toBeFocused();
  await page.keyboard.press('ArrowDown');
  await expect(row(page, 'Марина Снежина')).toBeFocused();

  // With no chat to write in, a right click leads on, too.
  await row(page, 'Город у реки').click({ button: 'right' });
  await expect(page.getByRole('menu')).toBeVisible();
  await page.keyboard.press('Escape');
  await expect(row(page, 'Город у реки')).toBeFocused();
});

test('the arrows lead through the chats that a search has found, although it was opened by mouse', async ({
  openAs,
}) => {
  const page = await openAs('olshansky');
  await button(page, 'Поиск').click();
  await page.getByRole('textbox', { name: 'Поиск' }).fill('а');
  await page.keyboard.press('Tab');
  const found = page.locator('.list-pane [data-chat-id]');
  // How many stops lie between the search field and the first hit is left open, so Tab is pressed
  // until the hit has the focus. If it could not be reached, the time limit of the test would end
  // the loop.
  while (!(await found.first().evaluate((first) => first === document.activeElement))) await page.keyboard.press('Tab');
  await page.keyboard.press('ArrowDown');
  await expect(found.nth(1)).toBeFocused();
});

test('only the service can say that a person has no access', async ({ openAs, service }) => {
  const { chat } = await service.as('vera', 'POST /chats/group', { title: 'Только для своих', memberIds: [] });
  const secretId = (chat as { id: number }).id;
  const page = await openAs('olshansky');
  await row(page, 'Анна Вересова').click();
  const chatId = /\/m\/(\d+)/.exec(page.url())?.[1] ?? '';
  // Makes two links: one to a message in a group that olshansky is not in, and one to a name that
  // nobody is supposed to have.
  const body = `${service.url}/m/${secretId}?message=1 или @nobody_has_this`;
  await service.as('anna', `POST /chats/${chatId}/messages`, { body });
  const links = article(page, 'или').getByRole('link');
  await expect(links).toHaveCount(2);
  await page.waitForTimeout(200); // Before, a press would be meant for what stood there before the message.
  for (const link of await links.all()) {
    const notice = page.getByTitle('Скрыть').last();
    // The status 502 says nothing about the person or the chat, so the notice may not speak of
    // access or of something not found.
    await service.disturb({ path: '^/(?:handles|chats|public)', status: 502, times: 1e9 });
    await link.click();
    await expect(notice).toBeVisible();
    await expect(notice).not.toContainText(/доступ|не найден/);
    await notice.click();
    // The same link is pressed again with the service working. Now the answer is its own, and the
    // notice has to name the reason. Closing it keeps `last()` from finding it in the next round.
    await service.calm();
    await link.click();
    await expect(notice).toContainText(/нет доступа|не найден/);
    await notice.click();
  }
});
