/** People who type and press faster than the line or the page. */

import type { Locator, Page } from '@playwright/test';
import { openGroup } from '../conversation/message-log.ts';
import { article, editor, openChat, row } from '../support/app-parts.ts';
import { expect, test } from '../support/fixtures.ts';
import { usePasscode } from '../support/passcode.ts';

test('the first prepared answer and the first name of a page are found on a slow line', async ({ openAs, service }) => {
  // The answer is stored before the page opens, so it can arrive while the line is still quick.
  await service.as('olshansky', 'PUT /business/settings', {
    quickReplies: [{ shortcut: 'да', text: 'Да, приезжайте' }],
  });
  const page = await openAs('olshansky');
  await openChat(page, 'Семья');
  await page.waitForTimeout(2000); // The page has become idle.
  // These rules come only after the idle pause. What the page fetched before that arrived without
  // their delay, while a request made from here on waits a minute. The `$` keeps longer paths such
  // as `/chats/12/messages` out of the delay, so a message can still be sent.
  for (const path of ['/business/settings$', '/chats/\\d+$'])
    await service.disturb({ path, delayMs: 60_000, times: 9 });
  // Enter follows the last letter with no check in between. Waiting for a list of suggestions here
  // would give the page the very time that fast hands do not give it.
  await editor(page).pressSequentially('/да');
  await editor(page).press('Enter');
  await expect(article(page, 'Да, приезжайте')).toBeVisible();
  await editor(page).pressSequentially('@da');
  await editor(page).press('Enter');
  await expect(editor(page)).toHaveValue(/^@\w+ $/);
});

async function centerOf(button: Locator): Promise<readonly [number, number]> {
  // A button without a box gives the point 0, 0 and no error, so callers should know that it is
  // visible. A box at 100, 40 with a size of 60 by 20 gives 130, 50.
  const { x, y, width, height } = (await button.boundingBox()) ?? { x: 0, y: 0, width: 0, height: 0 };
  return [x + width / 2, y + height / 2];
}

/** As a person does: with a pause in which the page can change, and without waiting for a busy page. */
async function pressTwice(page: Page, button: Locator): Promise<void> {
  // The place is measured once, before the first press. The second one goes to the same point
  // whatever lies there by then, while a click on the locator would look for the button again and
  // wait for it.
  const [x, y] = await centerOf(button);
  // The pointer tells a page opened as a phone from the others, so callers need not say whether to
  // tap or to click.
  const isPhone = await page.evaluate(() => matchMedia('(pointer: coarse)').matches);
  const mouse = await page.context().newCDPSession(page);
  // The promises are collected here and not awaited in the loop, because each may settle only when
  // the page has handled its input. A busy page would otherwise put off the second press.
  const presses: Promise<unknown>[] = [page.mouse.move(x, y)];
  // The count goes to the browser with each press: 1, then 2. The 2 makes the second press part of
  // a double click, with effects such as the selection of a word.
  for (const clickCount of [1, 2]) {
    if (isPhone) presses.push(page.touchscreen.tap(x, y));
    else {
      for (const type of ['mousePressed', 'mouseReleased'] as const)
        presses.push(mouse.send('Input.dispatchMouseEvent', { type, x, y, button: 'left', clickCount }));
    }
    // Only this pause separates the presses, so the page has 120 ms to close or open something
    // under the pointer.
    await page.waitForTimeout(120);
  }
  // All input has been handled, or has failed loudly, before the caller begins its checks.
  await Promise.all(presses);
}

test('the second press of a double click reaches nothing behind what the first one has closed', async ({ openAs }) => {
  const page = await openAs('olshansky');
  await openChat(page, 'Анна Вересова');
  await page.waitForTimeout(2000); // The page has become idle.
  await editor(page).fill('Сразу');
  await pressTwice(page, page.getByRole('button', { name: 'Отправить', exact: true }));
  await expect(article(page, 'Сразу').last()).toBeVisible();
  // The second press of a double click would select a word of a text that lies beneath it, and the
  // type would then be `Range`. A mere caret or no selection passes.
  expect(await page.evaluate(() => getSelection()?.type)).not.toBe('Range');
  await expect(editor(page)).toBeFocused();

  await article(page, 'Конечно! Там ещё цапля').last().click({ button: 'right' });
  await page.getByRole('menuitem', { name: 'Удалить' }).click();
  const question = page.getByRole('dialog', { name: 'Удалить' });
  // "Отмена" closes the question with the first press, so the second one falls on the conversation
  // behind it.
  await pressTwice(page, question.getByRole('button', { name: 'Отмена' }));
  await expect(question).toHaveCount(0);
  await page.waitForTimeout(500); // A photo behind the question would have opened by now.
  // This check needs the pause before it, since a count of zero is also true just before a late
  // dialog opens.
  await expect(page.getByRole('dialog')).toHaveCount(0);
  // A key still opens a dialog, so ignoring the second press has not left the page deaf.
  await page.getByRole('button', { name: 'Прикрепить' }).press('Enter');
  await expect(page.getByRole('dialog')).toBeVisible();
});

test('a double click on an invitation opens it, but does not join', async ({ openAs, service }) => {
  const { chat } = await service.as('anna', 'POST /chats/group', { title: 'Гараж', memberIds: [] });
  const { invite } = await service.as('anna', `POST /chats/${(chat as { id: number }).id}/invites`);
  const path = `/invite/${(invite as { token: string }).token}`;
  const page = await openAs('olshansky', { path });
  const join = page.getByRole('button', { name: 'Присоединиться' });
  // The height of the button is measured on the invitation itself, before the page leaves it for
  // the group. Only the vertical place is needed to pick a link later.
  const [, joinY] = await centerOf(join);

  // One of the links lies where the button will be.
  const chatId = await openGroup(service, ['anna', 'olshansky']);
  // Thirty lines with the same address fill the height of the log. The address is built from that
  // of the open page, so it leads to the same server.
  const body = Array.from({ length: 30 }, () => new URL(path, page.url()).href).join('\n');
  await service.as('anna', `POST /chats/${chatId}/messages`, { body });
  await page.goto(`/m/${chatId}`);
  const links = page.getByRole('log').getByRole('link', { name: path });
  await expect(links).toHaveCount(30);
  await page.waitForTimeout(2000); // The page has become idle.
  // The first link whose centre is less than 20 pixels from that of the button is taken. With the
  // button at 412, a link at 436 is 24 away and is passed over, and one at 400 is 12 away and
  // fits. The band is 40 pixels high, so lines closer together than that cannot all miss it.
  const heights = await Promise.all((await links.all()).map(async (link) => (await centerOf(link))[1]));
  await pressTwice(page, links.nth(heights.findIndex((y) => Math.abs(y - joinY) < 20)));
  await page.waitForTimeout(500); // The group would have opened by now.
  // The button is there because the first press opened the invitation, and it is still there
  // because the second did not press it.
  await expect(join).toBeVisible();
});

test('the wheel scrolls at once where a press has closed a menu', async ({ openAs }) => {
  const page = await openAs('olshansky');
  await openChat(page, 'Соседи, дом 14');
  const newest = page.getByRole('article').last();
  // Without this check the last one would also pass if the newest message had been out of sight
  // from the start.
  await expect(newest).toBeInViewport();
  await newest.click({ button: 'right' });
  // The mouse stays where the menu item was, and the wheel turns at that point. Nothing is awaited
  // in between, so whatever catches late presses there must let the wheel through.
  await page.getByRole('menuitem', { name: 'Копировать текст' }).click();
  await page.mouse.wheel(0, -1600);
  await expect(newest).not.toBeInViewport();
});

test('a double click opens a dialog only, and a double tap a chat only', async ({ openAs }) => {
  const page = await openAs('olshansky');
  await pressTwice(page, page.getByRole('button', { name: 'Новое сообщение' }));
  await page.waitForTimeout(500); // The second press would have closed the dialog by now.
  await expect(page.getByRole('dialog', { name: 'Новый чат' })).toBeVisible();

  // The second half needs a page with a coarse pointer, for which `pressTwice` taps instead of
  // clicking.
  const phone = await openAs('olshansky', { phone: true });
  await pressTwice(phone, row(phone, 'Анна Вересова'));
  await expect(editor(phone)).toBeVisible();
  await phone.waitForTimeout(500); // The menu of a message would have opened by now.
  await expect(phone.getByRole('menu')).toHaveCount(0);
});

test('a double tap on "back" opens no other chat or section on a low screen', async ({ openAs }) => {
  const page = await openAs('olshansky', { phone: true });
  await page.setViewportSize({ width: 320, height: 480 });
  await row(page, 'Даша Мирная').tap();
  await expect(editor(page)).toBeVisible();
  // The pause keeps the tap that opened the chat apart from the double tap that is tested.
  await page.waitForTimeout(500);
  await pressTwice(page, page.getByRole('button', { name: 'Назад', exact: true }));
  await page.waitForTimeout(500); // The chat at the top would have opened by now.
  // The address of an open chat would go on after `/m`, as in `/m/12`.
  await expect(page).toHaveURL(/\/m$/);

  await page.getByRole('navigation', { name: 'Разделы' }).getByRole('button', { name: 'Меню' }).tap();
  await page.getByText('Настройки', { exact: true }).last().tap();
  const section = page.getByRole('button', { name: 'Устройства' });
  await section.tap();
  await page.waitForTimeout(500);
  await pressTwice(page, page.getByRole('button', { name: 'Назад', exact: true }));
  await page.waitForTimeout(500);
  // The list of sections is still shown: the second tap has neither opened one of them nor gone
  // back one step further.
  await expect(section).toBeVisible();
});

test('a double click opens a dialog also when the page needs long for it', async ({ openAs }) => {
  const page = await openAs('olshansky');
  const button = page.getByRole('button', { name: 'Новое сообщение' });
  await button.hover();
  await page.evaluate(() => {
    // The loop holds the page for 700 ms, and the second press comes about 120 ms after the first,
    // so it has to queue until the first is handled. A timer would not do, since it would let the
    // second press in between.
    const work = () => {
      const end = performance.now() + 700;
      while (performance.now() < end);
    };
    // Capturing on the window puts the work before the handlers of the controls themselves, and
    // `once` spares the second click.
    addEventListener('click', work, { capture: true, once: true });
  });
  await pressTwice(page, button);
  await page.waitForTimeout(500);
  await expect(page.getByRole('dialog', { name: 'Новый чат' })).toBeVisible();
});

test('a double click chooses nothing in the list that takes the place of another', async ({ openAs }) => {
  const page = await openAs('olshansky');
  const opened = page.locator('.main-pane header').getByRole('button', { name: 'Поход на Ладогу' });
  await page.getByRole('button', { name: 'Архив' }).first().click();
  // The first press opens the chat and changes the list, so the second meets whatever now lies at
  // the place of the row.
  await pressTwice(page, row(page, 'Поход на Ладогу'));
  await page.waitForTimeout(500); // A story or another chat would have opened by now.
  await expect(opened).toBeVisible();
  await expect(page.getByRole('dialog')).toHaveCount(0);

  // The search is limited to the list, because the same name stands in the header once the chat is
  // open.
  const contact = page.locator('.list-pane').getByRole('button', { name: 'Глеб Осокин' });
  await page.getByRole('button', { name: 'Контакты' }).first().click();
  await pressTwice(page, contact);
  await page.waitForTimeout(500);
  await expect(page.locator('.main-pane header').getByRole('button', { name: 'Глеб Осокин' })).toBeVisible();

  await row(page, 'Анна Вересова').click({ button: 'right' });
  // The first press replaces the items of the menu by a choice of durations. If the second press
  // chose one, the menu would close and the last check would fail.
  await pressTwice(page, page.getByRole('menuitem', { name: 'Отключить уведомления' }));
  await page.waitForTimeout(500);
  await expect(page.getByRole('menuitem', { name: 'На 8 часов' })).toBeVisible();
});

test('a finger scrolls at once where it has closed a menu', async ({ openAs }) => {
  const page = await openAs('olshansky', { phone: true });
  await row(page, 'Анна Вересова').tap();
  const message = article(page, 'Конечно! Там ещё цапля').last();
  await expect(message).toBeInViewport();
  await page.getByRole('button', { name: 'Действия с чатом' }).tap();
  await expect(page.getByRole('menu')).toBeVisible();
  // The place is taken while the menu is open, so that all movement caused by the finger counts.
  const { y: before = 0 } = (await message.boundingBox()) ?? {};

  const fingers = await page.context().newCDPSession(page);
  // Leaving out `y` sends an empty list of points, which is what the protocol wants for
  // `touchEnd`.
  const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', y?: number) =>
    fingers.send('Input.dispatchTouchEvent', { type, touchPoints: y === undefined ? [] : [{ x: 60, y }] });
  // This short touch closes the menu, and the next one starts at the same point without a pause.
  await touch('touchStart', 400);
  await touch('touchEnd');
  await touch('touchStart', 400);
  // Ten moves, from 420 to 600, drag the text down by 200 pixels from the start at 400. The check
  // asks for 100 only, which leaves room for the distance that a browser takes before it scrolls.
  for (let y = 420; y <= 600; y += 20) await touch('touchMove', y);
  await touch('touchEnd');
  // A message that has no box any more has left the page altogether, so 9999 counts it as moved
  // far enough.
  await expect.poll(async () => (await message.boundingBox())?.y ?? 9999).toBeGreaterThan(before + 100);
});

test('a double click opens a dialog whose code comes late', async ({ openAs }) => {
  const page = await openAs('olshansky');
  let letCome = () => {};
  // The promise runs its function at once, so `letCome` is already the real one when the route is
  // set up.
  const isAllowed = new Promise<void>((resolve) => (letCome = resolve));
  // The route has to stand before the pointer reaches the menu item, since hovering may be enough
  // to ask for the code.
  await page.route(/ForwardModal-.*js/, async (route) => {
    await isAllowed;
    await route.continue();
  });
  await openChat(page, 'Анна Вересова');
  await article(page, 'Конечно! Там ещё цапля').last().click({ button: 'right' });
  const forward = page.getByRole('menuitem', { name: 'Переслать' });
  await forward.hover();
  await pressTwice(page, forward);
  // Both presses are over before the code may arrive. The dialog therefore opens after the second
  // press, which must not have cancelled it.
  letCome();
  await expect(page.getByRole('dialog', { name: 'Переслать сообщение' })).toBeVisible();
});

test('two presses of Enter choose two emoji, and on a closing button send nothing', async ({ openAs }) => {
  const page = await openAs('olshansky');
  await openChat(page, 'Анна Вересова');
  await editor(page).fill('Поздравляю');
  await page.keyboard.press('Tab');
  await expect(page.getByRole('button', { name: 'Эмодзи', expanded: false })).toBeFocused();
  await page.keyboard.press('Enter');
  // The focus is set once, and the second Enter goes to whatever has it after the first. That
  // shows whether a control keeps its focus or where it hands it on.
  const pressEnterTwice = async (title: string) => {
    await page.getByTitle(title, { exact: true }).focus();
    for (let press = 0; press < 2; press += 1) await page.keyboard.press('Enter');
  };
  await pressEnterTwice('Радость');
  await expect(editor(page)).toHaveValue('Поздравляю😊😊');
  // A key that is held adds one, and Backspace takes it back.
  for (let press = 0; press < 3; press += 1) await page.keyboard.down('Enter');
  // Until this release Playwright reports the second and third `down` as repeats of a held key.
  // Three of them therefore turn two emoji into three, not five.
  await page.keyboard.up('Enter');
  await expect(editor(page)).toHaveValue('Поздравляю😊😊😊');
  await page.keyboard.press('Backspace');
  await expect(editor(page)).toHaveValue('Поздравляю😊😊');
  // Backspace has changed the text although the focus never left the emoji, so the next Enter
  // could choose again.
  await expect(page.getByTitle('Радость', { exact: true })).toBeFocused();
  await page.getByTitle('Поиск', { exact: true }).last().press('Enter');
  await page.getByLabel('Поиск эмодзи').fill('пицца');
  await pressEnterTwice('🍕');
  await expect(editor(page)).toHaveValue('Поздравляю😊😊🍕🍕');
  // The first Enter closes the panel and moves the focus to the editor. The second one arrives
  // there, where Enter normally sends, and the unchanged text shows that it did not.
  await pressEnterTwice('Скрыть');
  await expect(editor(page)).toBeFocused();
  await expect(editor(page)).toHaveValue('Поздравляю😊😊🍕🍕');

  await page.keyboard.press('Tab');
  await page.keyboard.press('Enter');
  await pressEnterTwice('Радость');
  // These letters are typed while an emoji has the focus, and they must still reach the end of the
  // text.
  await page.keyboard.type(' с днём');
  await expect(editor(page)).toHaveValue('Поздравляю😊😊🍕🍕😊😊 с днём');
});

test('quick presses on two people take both out of a list', async ({ openAs }) => {
  const page = await openAs('olshansky');
  await page.getByRole('button', { name: 'Новое сообщение' }).click();
  await page.getByRole('button', { name: /^Новая группа/ }).click();
  for (const name of ['Анна Вересова', 'Игорь Ладогин']) {
    await page.getByPlaceholder('Добавить участников').fill(name);
    await page.getByRole('dialog').getByRole('button', { name }).click();
  }
  const chosen = page.getByRole('list', { name: 'Выбранные участники' }).getByRole('button');
  await expect(chosen).toHaveCount(2);
  // Both places are measured before the first click, because the list moves when somebody leaves
  // it. The last person goes first, so that the first one stays where they were measured.
  const places = [await centerOf(chosen.last()), await centerOf(chosen.first())];
  // The mouse clicks at bare points and waits for no button, so the second press follows at once.
  for (const place of places) await page.mouse.click(...place);
  await expect(chosen).toHaveCount(0);
});

test('a new passcode can begin with the last digit of the old one', async ({ openAs }) => {
  const page = await openAs('vera');
  await usePasscode(page, { after: 3_600_000 });
  await page.getByRole('button', { name: 'Настройки', exact: true }).last().click();
  await page.getByRole('button', { name: /^Безопасность/ }).click();
  await page.getByRole('button', { name: 'Изменить код-пароль' }).click();
  const screen = page.getByRole('dialog', { name: 'Код-пароль' });
  const places: (readonly [number, number])[] = [];
  // The digits form three entries of four: 1234, then 4321 twice. The fourth and fifth press thus
  // fall on the same key, 4, as a double click would. All places are measured beforehand, so the
  // keys must not move between the steps.
  for (const digit of '123443214321') places.push(await centerOf(screen.getByRole('button', { name: digit })));
  for (const [x, y] of places) {
    await page.mouse.click(x, y);
    await page.waitForTimeout(250); // While a code is checked, keys are lost.
  }
  await expect(screen).toHaveCount(0);
});

test('the new text of a message that is deleted during its edit is sent by no accident', async ({
  openAs,
  service,
}) => {
  const page = await openAs('olshansky');
  await openChat(page, 'Глеб Осокин');
  const beginEdit = async (text: string) => {
    await editor(page).fill(text);
    await editor(page).press('Enter');
    // The arrow begins an edit only once there is a message to edit, so it is pressed again until
    // the text appears.
    await expect(async () => {
      await editor(page).press('ArrowUp');
      await expect(editor(page)).toHaveValue(text, { timeout: 500 });
    }).toPass();
    // The letters are added at the end and not sent, which leaves an unfinished edit such as `Сам
    // удалю, нет`.
    await editor(page).pressSequentially(', нет');
  };
  const remove = async () => {
    await article(page, 'Сам удалю').click({ button: 'right' });
    await page.getByRole('menuitem', { name: 'Удалить' }).click();
    await page.getByRole('dialog').getByRole('button', { name: 'Удалить' }).click();
    await expect(article(page, 'Сам удалю')).toHaveCount(0);
    // The editor must be emptied together with the message, or the next Enter would send the text
    // of an edit that has lost its message.
    await expect(editor(page)).toHaveValue('');
  };
  await beginEdit('Сам удалю');
  // The new text returns with a message that the service keeps.
  await service.disturb({ method: 'DELETE', path: '/messages/', delayMs: 1500, status: 500, times: 9 });
  // The service answers with an error after 1.5 s. The page has to hide the message and empty the
  // editor before that, as both checks in `remove` look for it in this time.
  await remove();
  await expect(article(page, 'Сам удалю')).toBeVisible();
  await service.calm();
  // The edit goes on with the changed text, not with the one that was sent.
  await editor(page).press('ArrowUp');
  await expect(editor(page)).toHaveValue('Сам удалю, нет');
  await remove();

  await beginEdit('Удалят другие');
  const chatId = /\d+/.exec(new URL(page.url()).pathname)?.[0];
  const { messages } = await service.as('olshansky', `GET /chats/${chatId}/messages?limit=1`);
  const [last] = (messages as { id: number }[]).slice(-1);
  // This deletion goes past the page, which learns of it from outside and so cannot clear the
  // editor as part of its own command.
  await service.as('olshansky', `DELETE /messages/${last?.id}?scope=all`);
  await expect(article(page, 'Удалят другие')).toHaveCount(0);
  // An Enter that was meant for the edit may come just after the message has gone. It sends
  // nothing and leaves the text in place.
  await editor(page).press('Enter');
  await expect(editor(page)).toHaveValue('Удалят другие, нет');
  await page.waitForTimeout(1000);
  // After a second the key is no accident any more, and the text goes out as a new message.
  await editor(page).press('Enter');
  await expect(article(page, 'Удалят другие, нет')).toBeVisible();
});
