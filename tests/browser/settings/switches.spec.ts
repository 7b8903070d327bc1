/** Each switch of the settings has its effect at once and after a reload. */

import type { Page } from '@playwright/test';
import { composer, openGroup, rows } from '../conversation/message-log.ts';
import { expect, test } from '../support/fixtures.ts';

/**
 * One switch and a probe of its effect. The test polls the probe, so it may run several times in a
 * row and has to leave the page fit for another run.
 */
interface Case {
  section: string;
  /**
   * The accessible name by which the switch is found, also used as the message when an expectation
   * fails.
   */
  name: string;
  /** Whether the app behaves as the switch says. */
  works: (page: Page, other: Page) => Promise<boolean>;
  /**
   * The state of the account before the test touches the switch. The probe must return this value
   * first and the opposite after the click.
   */
  isOnAtFirst: boolean;
}

interface Status {
  id: number;
  status: string;
}

/**
 * Builds a probe that reads a data attribute of the html element. An absent attribute counts as
 * false, as does any value other than 'true'.
 */
const rootMark = (name: string) => (page: Page) =>
  page.evaluate((key) => document.documentElement.dataset[key] === 'true', name);

/**
 * Playwright's isVisible answers at once without waiting, so the pause gives the text time to
 * appear or to go.
 */
const isVisible = async (page: Page, text: string | RegExp) => {
  await page.waitForTimeout(300);
  return page.getByText(text).first().isVisible();
};

/**
 * The order matters. The first two entries are picked by position after the reload, and each case
 * runs with the earlier switches already flipped.
 */
const CASES: Case[] = [
  { section: 'chats', name: 'Анимации', isOnAtFirst: true, works: rootMark('animations') },
  { section: 'chats', name: 'Энергосбережение', isOnAtFirst: false, works: rootMark('powerSaving') },
  {
    section: 'chats',
    name: 'Большие эмодзи',
    isOnAtFirst: true,
    works: async (page) => {
      // The message with the link contains 'слова', so this filter leaves the row that holds
      // nothing but the emoji.
      const emoji = rows(page).filter({ hasNotText: 'слова' }).getByRole('img', { name: '🌲' }).first();
      return emoji.evaluate((picture) => picture.clientHeight > 30);
    },
  },
  {
    section: 'chats',
    name: 'Предпросмотр ссылок',
    isOnAtFirst: true,
    works: (page) => isVisible(page, 'Учебная страница'),
  },
  {
    section: 'chats',
    name: 'Отправлять по Enter',
    isOnAtFirst: true,
    works: async (page) => {
      await composer(page).fill('слова');
      await composer(page).press('Enter');
      // An emptied field means that Enter sent the text. With the switch off the text stays, and
      // the next line clears it so that no draft is left for later cases.
      const isSent = (await composer(page).inputValue()) === '';
      await composer(page).fill('');
      return isSent;
    },
  },
  {
    section: 'chats',
    name: 'Подтверждать удаление',
    isOnAtFirst: true,
    works: async (page) => {
      await composer(page).fill('слова на время');
      // Sends with the button, because the case before has left sending by Enter switched off.
      await page.getByRole('button', { name: 'Отправить', exact: true }).click();
      const written = rows(page).filter({ hasText: 'слова на время' });
      await written.last().click({ button: 'right' });
      await page.getByRole('menuitem', { name: 'Удалить' }).click();
      const question = page.getByRole('dialog').getByRole('button', { name: 'Отмена' });
      await page.waitForTimeout(300);
      const isAsked = await question.isVisible();
      // Cancelling closes the dialog, which would otherwise stay open over the page during the
      // next steps.
      if (isAsked) await question.click();
      return isAsked;
    },
  },
  {
    section: 'privacy',
    name: 'Индикатор печати',
    isOnAtFirst: true,
    works: async (page, other) => {
      await composer(page).pressSequentially('слово');
      // The indicator has to travel through the service to the other person's page, hence a longer
      // pause than for a local effect.
      await other.waitForTimeout(800);
      const isSeen = await other
        .locator('.main-pane header')
        .getByText(/печатает/)
        .isVisible();
      await composer(page).fill('');
      return isSeen;
    },
  },
  {
    section: 'privacy',
    name: 'Отчёты о прочтении',
    isOnAtFirst: true,
    works: async (page, other) => {
      // Takes the chat from the end of the address: a page at /m/42 gives
      // /api/chat/chats/42/messages.
      const path = `/api/chat/chats/${page.url().split('/').at(-1)}/messages`;
      // Every run of the probe posts one more 'Дошло?', so the row is taken with last() and the
      // status is looked up by the id returned here.
      const { message } = (await (await other.request.post(path, { data: { body: 'Дошло?' } })).json()) as {
        message: { id: number };
      };
      // The message must really have been on screen. Otherwise an unread status could come from a
      // message nobody saw instead of from the switch.
      await expect(rows(page).filter({ hasText: 'Дошло?' }).last()).toBeInViewport();
      await page.waitForTimeout(800);
      const { messages } = (await (await other.request.get(path)).json()) as { messages: Status[] };
      return messages.find(({ id }) => id === message.id)?.status === 'read';
    },
  },
  {
    section: 'chats',
    name: 'Escape — закрыть чат',
    isOnAtFirst: true,
    works: async (page) => {
      await composer(page).press('Escape');
      return isVisible(page, 'Выберите чат');
    },
  },
];

test('each switch has its effect', async ({ openAs, service }) => {
  test.slow();
  const chatId = await openGroup(service, ['anna', 'gorod040']);
  await service.as('anna', `POST /chats/${chatId}/messages`, { body: '🌲' });
  await service.as('anna', `POST /chats/${chatId}/messages`, { body: 'слова https://chat.example/boards' });
  const anna = await openAs('anna', { path: `/m/${chatId}` });
  // An account that no other test uses, because all its switches change.
  const page = await openAs('gorod040');
  // Answers the preview request in the browser, so the link case depends on no real site and finds
  // exactly the title it looks for.
  await page.route(/\/og\?/, (route) => route.fulfill({ json: { title: 'Учебная страница' } }));
  await expect(page.getByRole('navigation')).toBeVisible();
  // Needed before every probe, since opening a settings section leaves the chat and the Escape
  // case closes it.
  const openChat = async () => {
    await page.evaluate((id) => dispatchEvent(new CustomEvent('chat-open-id', { detail: { chatId: id } })), chatId);
    await expect(composer(page)).toBeVisible();
  };
  for (const { section, name, works, isOnAtFirst } of CASES) {
    await openChat();
    await expect.poll(() => works(page, anna), name).toBe(isOnAtFirst);
    await page.evaluate(
      (id) => dispatchEvent(new CustomEvent('chat-open-section', { detail: { section: id } })),
      section,
    );
    // Waiting for the answer, registered before the click, keeps the test from going on before the
    // service has replied to the change.
    const saved = page.waitForResponse('**/settings');
    await page.getByRole('switch', { name }).click();
    await saved;
    await openChat();
    await expect.poll(() => works(page, anna), `${name}, switched`).toBe(!isOnAtFirst);
  }
  await page.reload();
  await expect(page.getByRole('navigation')).toBeVisible();
  await openChat();
  // After the reload only these two are checked again. They started as true and false, so they
  // must now be false and true. A missing entry would give undefined and fail as well.
  const [animations, powerSaving] = CASES;
  expect(await animations?.works(page, anna)).toBe(false);
  expect(await powerSaving?.works(page, anna)).toBe(true);
});
