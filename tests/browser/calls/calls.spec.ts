/*
 * Makes voice and video calls between browser pages with fake cameras and microphones, and checks
 * what both sides see, hear and can still do meanwhile. Most tests open their pages, begin with
 * the shared call helper and then follow the status line in the call's dialog, while loudness and
 * movement measure whether sound and picture really arrive. Networks, devices, permissions and the
 * phone's shell are disturbed on the way. Anything hung on visits.onBegin must be set before the
 * page it is meant for is opened. The final status disappears by itself, so it has to be looked
 * for on both sides at once.
 */
import type { Page } from '@playwright/test';
import { findBrowser } from '../../../scripts/lib/find-browser.ts';
import { PushVendor } from '../../../service/testing/push-vendor.ts';
import { button, editor, row } from '../support/app-parts.ts';
import { putInBack, standInForDesktop } from '../support/background-tab.ts';
import { CallLink } from '../support/call-link.ts';
import { FAKE_DEVICES, loudness, movement, watchDevices } from '../support/call-senses.ts';
import { expect, test } from '../support/fixtures.ts';
import { openWithSecondAccount, userOnScreen } from '../support/phone-accounts.ts';
import type { Visits } from '../support/visits.ts';
import { usePasscode } from '../support/passcode.ts';
import { subscribeAt } from '../support/push-subscription.ts';
import { PushWorker } from '../support/push-worker.ts';

// Arguments like these are read when the browser starts, so the fake devices have to be set for
// the whole file and cannot be added within a test.
test.use({ launchOptions: { executablePath: findBrowser(), args: FAKE_DEVICES } });
// Encoding video takes long without hardware support.
test.describe.configure({ timeout: 180_000 });

const THEIRS = 'Видео собеседника';
/**
 * Looks inside the dialog only, so it finds nothing while a call is shown small. The locator is
 * looked up again at each use and can be asked for before the dialog exists.
 */
const status = (page: Page) => page.getByRole('dialog').getByRole('status');

/** Calls a person from their chat. By default this is Анна. */
async function call(page: Page, kind: 'Аудиозвонок' | 'Видеозвонок', name = 'Анна Вересова'): Promise<void> {
  // The person must be in the visible chat list. The button in the chat opens a dialog with a
  // button of the same name, and only that second press begins the call.
  await page.locator('.list-pane').getByRole('group', { name }).click();
  await button(page, kind).click();
  await page.getByRole('dialog').getByRole('button', { name: kind }).click();
}

test('a notification opens its chat beside a running call, but never hides the buttons to answer one', async ({
  openAs,
  openShellAs,
}) => {
  const anna = await openAs('anna');
  const { page, shell } = await openShellAs('olshansky');
  // Within this test, this name hides the imported row helper.
  const row = page.locator('.list-pane').getByRole('group', { name: 'Игорь Ладогин' });
  await row.click();
  const field = editor(page);
  await expect(field).toBeVisible();
  // The address of the open chat gives its id: "/m/123" yields "123". The test then goes back to
  // the list, so that only the tapped notification can open the chat again.
  const chatId = /\/m\/(\d+)/.exec(page.url())?.[1] ?? '';
  await shell.pressBack();
  await expect(row).toBeVisible();
  const tap = () => shell.tapPush({ id: 'p1', data: { type: 'message', chatId, messageId: '1' } });

  await call(anna, 'Аудиозвонок', 'Лев Ольшанский');
  await expect(button(page, 'Ответить')).toBeVisible();
  await tap();
  // The chat is open below the ringing call, so the field is counted and not expected to be
  // visible. The next press proves that "Ответить" can still be reached.
  await expect(field).toHaveCount(1);
  await button(page, 'Ответить').click();
  await expect(status(anna)).toHaveText('Голосовой звонок');
  await tap();
  // Once the call is running, the same tap makes it small: no dialog is left, the chat can be
  // written in, and the button to hang up stays.
  await expect(page.getByRole('dialog')).toHaveCount(0);
  await field.fill('Пишу и слушаю');
  await expect(button(page, 'Завершить звонок')).toBeVisible();
});

test('an invitation that is opened during a call ends neither the call nor a message with a file', async ({
  openAs,
  openShellAs,
}) => {
  const anna = await openAs('anna');
  // Requests made through the page share its cookies, so the note is created and shared as Anna.
  const post = async (path: string, data = {}) =>
    (await anna.request.post(`/api/products/notes${path}`, { data })).json();
  const { note } = await post('', { clientId: 'note-call', title: 'Рецепт', body: 'Яблоки' });
  const { invite } = await post(`/${note.id}/share`);
  const { page } = await openShellAs('olshansky');
  await call(anna, 'Аудиозвонок', 'Лев Ольшанский');
  await button(page, 'Ответить').click();
  await expect(status(anna)).toHaveText('Голосовой звонок');
  await anna.keyboard.press('Escape');
  // The invitation travels as an ordinary message, so that the other side can press it as a link
  // during the call.
  await editor(anna).fill(invite.url);
  await editor(anna).press('Enter');

  await button(page, 'Свернуть звонок').click();
  await row(page, 'Анна Вересова').click();
  await button(page, 'Прикрепить').click();
  await page.locator('input[type=file]').last().setInputFiles('service/demo/files/photos/wood.webp');
  // The button that removes the attachment stands for the unsent file. It is checked before the
  // link is opened and again after the return to the chat.
  const file = button(page, 'Удалить вложение');
  await expect(file).toBeVisible();
  await page.getByRole('link', { name: invite.url }).first().click();
  await expect(page.getByRole('heading', { name: 'Рецепт' })).toBeVisible();
  await expect(button(page, 'Завершить звонок')).toBeVisible();
  await button(page, 'Открыть Таво.Чат').click();
  await row(page, 'Анна Вересова').click();
  await expect(file).toBeVisible();
});

test('a call that is begun while the page still loads rings as soon as it can', async ({ openAs }) => {
  const anna = await openAs('anna');
  // Holds back whatever the page wants to do when idle until "test-idle" is sent, so the page
  // stays half loaded for as long as the test needs. push returns the new length, which serves as
  // the handle that requestIdleCallback should return. The original function is put back before
  // the held tasks run, so later tasks are not held.
  await anna.addInitScript(() => {
    const runIdly = window.requestIdleCallback;
    const held: Parameters<typeof runIdly>[] = [];
    window.requestIdleCallback = (...task) => held.push(task);
    addEventListener('test-idle', () => {
      window.requestIdleCallback = runIdly;
      for (const task of held) runIdly(...task);
    });
  });
  // An init script only acts on pages that load after it was added.
  await anna.reload();
  await call(anna, 'Аудиозвонок', 'Лев Ольшанский');
  // The press has been made, but nothing can ring yet. After the event below, the call must begin
  // without a second press.
  await expect(anna.getByRole('dialog')).toHaveCount(0);
  await anna.evaluate(() => dispatchEvent(new Event('test-idle')));
  await expect(status(anna)).toHaveText('Вызываем…');
});

test('two people see and hear each other, and can write at the same time', async ({ openAs }) => {
  const [anna, lev] = [await openAs('anna'), await openAs('olshansky')];
  // The watching begins before the call does, so that every device the call opens can be checked
  // for release at the end.
  const openDevices = await Promise.all([anna, lev].map(watchDevices));
  await call(lev, 'Видеозвонок');
  await expect(status(lev)).toHaveText('Вызываем…');
  await expect(status(anna)).toHaveText('Входящий видеозвонок');
  await button(anna, 'Ответить').click();

  for (const page of [anna, lev]) {
    await expect(status(page)).toHaveText('Видеозвонок');
    // The status can change before the first picture or sound arrives, so both are polled. Above
    // 0.02 counts as sound and below 0.01 as silence; the gap keeps a value near the border from
    // passing as either.
    await expect.poll(() => movement(page, THEIRS)).toBeGreaterThan(0.5);
    await expect.poll(() => loudness(page)).toBeGreaterThan(0.02);
  }

  await expect(anna.getByRole('heading', { name: 'Лев Ольшанский' })).toBeFocused();
  await button(lev, 'Выкл. микр.').click();
  // The text must be in a live region exactly once, or a screen reader would announce it twice or
  // not at all.
  await expect(lev.locator('[aria-live]').getByText('Микрофон выключен')).toHaveCount(1);
  await expect(anna.getByText('Микрофон собеседника выключен')).toBeVisible();
  await expect.poll(() => loudness(anna)).toBeLessThan(0.01);
  await button(lev, 'Выкл. камеру').click();
  await expect(anna.getByText('Камера собеседника выключена')).toBeVisible();
  expect(await movement(anna, THEIRS)).toBe(0);

  await lev.keyboard.press('Escape');
  await editor(lev).fill('Пишу и слушаю');
  await lev.keyboard.press('Enter');
  await expect(lev.locator('[data-msg-id]', { hasText: 'Пишу и слушаю' })).toBeVisible();
  // Making the call small and sending a message must not interrupt the sound.
  await expect.poll(() => loudness(lev)).toBeGreaterThan(0.02);
  await button(lev, 'Архив').click();
  // The bar of the call must not lie over the end of the list.
  await button(lev, 'Новый чат').last().click({ trial: true });
  await button(lev, 'Завершить звонок').click();

  // The message disappears by itself, so both pages are checked at the same time.
  await Promise.all([anna, lev].map((page) => expect(status(page)).toHaveText('Звонок завершён')));
  for (const count of openDevices) expect(await count()).toBe(0);
  await expect(anna.getByRole('dialog')).toBeHidden();
});

test('both sides see how a ringing call has ended', async ({ openAs, service }) => {
  const [anna, annasPhone] = [await openAs('anna'), await openAs('anna', { phone: true })];
  const lev = await openAs('olshansky');
  // The order matters: the check at the end leaves out the first entry, which belongs to the page
  // that is reloaded during the test.
  const openDevices = await Promise.all([anna, annasPhone, lev].map(watchDevices));
  const rings = () => expect(status(anna)).toHaveText('Входящий звонок');
  // Waits for the final text and then for the dialog to close by itself. Where both sides are told
  // something, the two waits run together, because the second text could be gone by the time the
  // first wait ends.
  const told = async (page: Page, text: string) => {
    await expect(status(page)).toHaveText(text);
    await expect(page.getByRole('dialog')).toBeHidden();
  };

  await call(lev, 'Аудиозвонок');
  await rings();
  await button(anna, 'Отклонить').click();
  await Promise.all([told(anna, 'Звонок отклонён'), told(lev, 'Звонок отклонён')]);

  await call(lev, 'Аудиозвонок');
  await rings();
  await button(lev, 'Завершить').click();
  await Promise.all([told(anna, 'Вызов отменён'), told(lev, 'Вызов отменён')]);

  // The called person's page can reload. The caller can also hang up while that page is offline.
  await call(lev, 'Аудиозвонок');
  await rings();
  await anna.reload();
  await rings();
  // The page goes offline before its sockets are cut. The other way round, it could connect again
  // and hear of the hang-up at once.
  await anna.context().setOffline(true);
  await service.dropSockets('anna');
  await button(lev, 'Завершить').click();
  await anna.context().setOffline(false);
  // Anna was away when the caller hung up, so she reads that the call has ended and not "Вызов
  // отменён", as in the round above.
  await told(anna, 'Звонок завершён');

  // From here the test can move the caller's clock on. The 46 seconds run below pass the time
  // after which his page gives up, without a real wait.
  await lev.clock.install();
  await call(lev, 'Аудиозвонок');
  await rings();
  await lev.clock.runFor(46_000);
  await expect(status(lev)).toHaveText('Нет ответа');
  await told(anna, 'Пропущенный звонок');
  await lev.clock.runFor(2000);

  await call(lev, 'Аудиозвонок');
  await rings();
  // At the second press, the button that ends the call is here.
  await button(annasPhone, 'Ответить').dblclick();
  // Anna's first device stops ringing because her phone took the call. The phone itself must still
  // be in the call, even though it was pressed twice.
  await told(anna, 'Звонок принят на другом устройстве');
  await expect(status(annasPhone)).toHaveText('Голосовой звонок');

  // A third person calls somebody who is already talking. Only the new caller is told so, and the
  // running call goes on.
  const igor = await openAs('igor');
  await call(igor, 'Аудиозвонок', 'Лев Ольшанский');
  await told(igor, 'Собеседник занят');
  await expect(status(annasPhone)).toHaveText('Голосовой звонок');
  await button(annasPhone, 'Завершить').click();
  await expect(status(lev)).toHaveText('Звонок завершён');
  for (const count of openDevices.slice(1)) expect(await count()).toBe(0);
  await expect(lev.getByRole('dialog')).toBeHidden();
  // Notice of the missed call waits until the user shows some activity, and the mouse supplies it
  // here.
  await lev.mouse.move(300, 300);
  await expect(lev.getByRole('button', { name: /Пропущенный звонок/ })).toContainText('Игорь Ладогин');
});

test('a missed call is told to the user who returns, even after a reload', async ({ openAs }) => {
  const [anna, lev] = [await openAs('anna'), await openAs('olshansky')];
  // This movement comes before the call, so it must not count as the user's return after it.
  await anna.mouse.move(600, 400);
  await call(lev, 'Аудиозвонок');
  await expect(status(anna)).toHaveText('Входящий звонок');
  await button(lev, 'Завершить').click();
  await expect(anna.getByRole('dialog')).toBeHidden();
  const toast = anna.getByRole('button', { name: /Пропущенный звонок/ });
  // A check for zero passes at once, even if the notice is only late. The pause gives it time to
  // appear wrongly.
  await anna.waitForTimeout(500);
  await expect(toast).toHaveCount(0);

  await anna.reload();
  await anna.locator('.list-pane').getByRole('group', { name: 'Лев Ольшанский' }).waitFor();
  // After the reload, the page may not be listening for the mouse yet, so the movement is repeated
  // until the notice shows. The random position makes each try a real movement.
  await expect(async () => {
    await anna.mouse.move(Math.random() * 100, 300);
    await expect(toast).toContainText('Лев Ольшанский', { timeout: 500 });
  }).toPass();
  await toast.click();
  await expect(editor(anna)).toBeVisible();
});

test('a message that arrives behind the screen of a call is read only when it can be seen', async ({ openAs }) => {
  const [anna, lev] = [await openAs('anna'), await openAs('olshansky')];
  // Anna already has this chat open. The message is therefore shown in it at once, and only the
  // call's screen lies in front of it.
  await anna.locator('.list-pane').getByRole('group', { name: 'Лев Ольшанский' }).click();
  await call(lev, 'Аудиозвонок');
  await expect(status(anna)).toHaveText('Входящий звонок');
  await lev.keyboard.press('Escape');
  await editor(lev).fill('Возьми трубку');
  await lev.keyboard.press('Enter');
  const message = (page: Page) => page.locator('[data-msg-id]', { hasText: 'Возьми трубку' });
  // Attached is all that can be asked for here, because the screen of the call covers the message.
  await expect(message(anna)).toBeAttached();
  await anna.waitForTimeout(1000); // Long enough for a read mark to be sent.
  await expect(message(lev).getByLabel('Прочитано')).toHaveCount(0);
  await anna.keyboard.press('Escape');
  await expect(message(lev).getByLabel('Прочитано')).toBeVisible();
});

test('whoever writes on after a call loses no letter, and sends nothing by closing its panel', async ({ openAs }) => {
  const [anna, lev] = [await openAs('anna'), await openAs('olshansky')];
  await row(anna, 'Лев Ольшанский').click();
  const panel = anna.getByRole('dialog');
  // The caller's previous panel has to be gone first, since it would lie over the buttons that
  // begin the next call.
  const ring = async () => {
    await expect(lev.getByRole('dialog')).toBeHidden();
    await call(lev, 'Аудиозвонок');
    await expect(status(anna)).toHaveText('Входящий звонок');
  };
  // Answers, makes the call small and adds "!" to whatever the field holds, so "Third" becomes
  // "Third!". Callers pass the longer text to writeOn afterwards.
  const talkAndWrite = async () => {
    await ring();
    await panel.getByRole('button', { name: 'Ответить' }).click();
    await expect(status(anna)).toHaveText('Голосовой звонок');
    await anna.keyboard.press('Escape');
    await editor(anna).click();
    await anna.keyboard.type('!');
  };
  // Only letters of an English keyboard are pressed. The test would insert all others.
  const writeOn = async (written: string) => {
    // The keys go to whatever has the focus, which is the point of this check; fill would move the
    // focus by itself. The text starts with a space, which would press a focused button and be
    // missing from the field.
    await anna.keyboard.type(' and so on');
    await expect(editor(anna)).toHaveValue(`${written} and so on`);
  };

  await editor(anna).fill('First');
  await ring();
  await button(anna, 'Отклонить').click();
  await writeOn('First');
  await expect(panel).toBeHidden();

  // Declining by mouse and by keyboard must end the same way. The first Enter closes the panel,
  // and the second lands in the field, where it must not send "Second" because it follows too
  // closely.
  for (const press of [() => button(anna, 'Отклонить').click(), () => button(anna, 'Отклонить').press('Enter')]) {
    await editor(anna).fill('Second');
    await ring();
    await press();
    await expect(button(anna, 'Готово')).toBeFocused();
    await anna.clock.setFixedTime(Date.now()); // For the app, both presses come at once.
    await anna.keyboard.press('Enter');
    await expect(panel).toBeHidden();
    await expect(editor(anna)).toBeFocused();
    await anna.keyboard.press('Enter');
    await writeOn('Second');
  }

  // By keyboard, a space presses "Готово" and is not written.
  await ring();
  await anna.keyboard.press('Tab');
  await button(anna, 'Отклонить').press('Enter');
  await expect(button(anna, 'Готово')).toBeFocused();
  await anna.keyboard.press('Space');
  await expect(panel).toBeHidden();
  // The field still holds the text of the last round of the loop. A space at its end would mean
  // that the key was written as well.
  await expect(editor(anna)).toHaveValue('Second and so on');

  // Whoever is writing when the other one hangs up goes on below the panel.
  await editor(anna).fill('Third');
  await talkAndWrite();
  await button(lev, 'Завершить').click();
  await expect(status(anna)).toHaveText('Звонок завершён');
  await writeOn('Third!');
  // On a busy machine, the panel has closed by itself.
  await button(anna, 'Готово')
    .click({ timeout: 5000 })
    .catch(() => expect(panel).toBeHidden());
  // The field keeps growing: "Third!" became "Third! and so on" above, and the same words are
  // added once more here, after the panel has closed.
  await writeOn('Third! and so on');

  // Who ends the call by mouse is not writing.
  await editor(anna).fill('Fourth');
  await talkAndWrite();
  await button(anna, 'Завершить звонок').click();
  // After a press with the mouse, this Enter belongs to the panel and closes it. It must not reach
  // the field and send "Fourth!".
  await anna.keyboard.press('Enter');
  await expect(panel).toBeHidden();
  await writeOn('Fourth!');

  // The panel closes by itself just before somebody presses "Готово".
  await editor(anna).fill('Fifth');
  await ring();
  // Fixing the time stops the page's date but not its timers, so the panel still closes by itself.
  // For the app, the Enter below then comes at the same moment as the closing and must not send
  // the text.
  await anna.clock.setFixedTime(Date.now() + 1000);
  await button(lev, 'Завершить').click();
  await expect(button(anna, 'Готово')).toBeFocused();
  await expect(panel).toBeHidden();
  await anna.keyboard.press('Enter');
  await writeOn('Fifth');
});

test('a video call can be made small on a narrow phone with large letters, too', async ({ openAs, service }) => {
  const userTheme = { version: 1, light: { '--font-size-sm': '23px' } };
  // The theme is stored before the page opens, so the large letters are there from the first view.
  await service.as('anna', 'PUT /settings', { extendedSettings: { themePreset: 'user', userTheme } });
  const anna = await openAs('anna', { phone: true });
  await anna.setViewportSize({ width: 360, height: 740 });
  await call(await openAs('olshansky'), 'Видеозвонок');
  await button(anna, 'Ответить').click();
  await expect(anna.getByLabel(THEIRS)).toBeVisible();
  // A click in Playwright fails when the button is covered or cannot be scrolled into view, so
  // this press also checks the layout at a width of 360.
  await button(anna, 'Свернуть звонок').click();
  await expect(button(anna, 'Развернуть звонок')).toBeVisible();
});

test('during a small call, whoever has pressed in the chat and looked elsewhere can write on', async ({ openAs }) => {
  const lev = await openAs('olshansky');
  await call(lev, 'Аудиозвонок');
  await expect(status(lev)).toHaveText('Вызываем…');
  await button(lev, 'Свернуть звонок').click();
  // Below the header, where the chat has the focus already.
  await lev.locator('.main-pane').click({ position: { x: 300, y: 60 } });
  await row(lev, 'Марина Снежина').click({ button: 'right' });
  await expect(lev.getByRole('menu')).toBeVisible();
  await lev.keyboard.press('Escape');
  await expect(lev.getByRole('menu')).toBeHidden();
  // Typed to the page and not to the field: the letters must find their way there without another
  // press in the chat.
  await lev.keyboard.type('And so on');
  await expect(editor(lev)).toHaveValue('And so on');
});

test('after a call has been ended by keyboard, a second Enter does not press what lies below its panel', async ({
  openAs,
}) => {
  const anna = await openAs('anna');
  await row(anna, 'Лев Ольшанский').click();
  // The dialog has a button of the same name, so the search is limited to the chat.
  const caller = anna.locator('.main-pane').getByRole('button', { name: 'Аудиозвонок' });
  await anna.keyboard.press('Tab');
  await caller.press('Enter');
  await anna.getByRole('dialog').getByRole('button', { name: 'Аудиозвонок' }).press('Enter');
  await button(anna, 'Завершить').press('Enter');
  // The first Enter ended the call. This one may close the panel at most; if it pressed the button
  // that gets the focus back, a new dialog would open.
  await anna.keyboard.press('Enter');
  await expect(caller).toBeFocused();
  await expect(anna.getByRole('dialog')).toHaveCount(0);
  // The button must ignore only the Enter that came too soon. A later press works as usual.
  await caller.press('Enter');
  await expect(anna.getByRole('dialog')).toBeVisible();
});

test('a call during which the app was locked leads the keyboard back to where it began', async ({ openAs }) => {
  const lev = await openAs('olshansky');
  const keypad = lev.getByRole('heading', { name: 'Введите код-пароль' });
  await usePasscode(lev);
  await expect(keypad).toBeVisible();
  await lev.keyboard.type('1234');
  await call(lev, 'Аудиозвонок');
  await expect(status(lev)).toHaveText('Вызываем…');
  // The tab is not really hidden, so the property is replaced on the document itself and the event
  // is sent by hand. The app takes this as being left and asks for the passcode again.
  await lev.evaluate(() => {
    Object.defineProperty(document, 'visibilityState', { value: 'hidden', configurable: true });
    document.dispatchEvent(new Event('visibilitychange'));
  });
  await expect(keypad).toBeVisible();
  await lev.keyboard.type('1234');
  await button(lev, 'Завершить').click();
  // The passcode screen came in between, yet the focus must return to the button in the chat from
  // which the call was begun.
  await expect(button(lev, 'Аудиозвонок')).toBeFocused({ timeout: 10_000 });
});

test('a call ends when one of the two blocks the other, even on another device', async ({ openAs, service }) => {
  const [anna, lev] = [await openAs('anna'), await openAs('olshansky')];
  await call(lev, 'Аудиозвонок');
  await button(anna, 'Ответить').click();
  for (const page of [anna, lev]) await expect(status(page)).toHaveText('Голосовой звонок');
  // The block is sent straight to the service and not through either page, just as if it came from
  // another device.
  await service.as('anna', `POST /users/${await service.idOf('olshansky')}/block`, { blocked: true });
  await Promise.all([anna, lev].map((page) => expect(status(page)).toHaveText('Звонок завершён')));
});

test('during a call, nobody can be called from a second tab', async ({ openAs }) => {
  const lev = await openAs('olshansky');
  // A page in the same context shares the login, so this is a second tab of the same user and not
  // a second device.
  const tab = await lev.context().newPage();
  await tab.goto('/m');
  const callFromTab = () => call(tab, 'Аудиозвонок', 'Марина Снежина');
  const isRefused = () => expect(tab.getByText('Другой звонок уже идёт.')).toBeVisible();

  await call(lev, 'Аудиозвонок');
  await callFromTab();
  await isRefused();
  await button(lev, 'Завершить').click();
  await callFromTab();
  await expect(status(tab)).toHaveText('Вызываем…');
  // The reload also drops the call that this tab was making, so Lev is free to be called next.
  await tab.reload();

  const anna = await openAs('anna');
  await call(anna, 'Аудиозвонок', 'Лев Ольшанский');
  await lev.getByRole('dialog').getByRole('button', { name: 'Ответить' }).click();
  await expect(status(lev)).toHaveText('Голосовой звонок');
  await callFromTab();
  await isRefused();
  // Nobody hangs up here. Closing the tab that holds the call must be enough to let the other tab
  // call.
  await lev.close();
  await callFromTab();
  await expect(status(tab)).toHaveText('Вызываем…');
});

test('a call that is answered just before the network is back begins, and is not refused', async ({
  openAs,
  service,
}) => {
  const [anna, lev] = [await openAs('anna'), await openAs('olshansky')];
  await call(lev, 'Аудиозвонок');
  await expect(button(anna, 'Ответить')).toBeVisible();
  await anna.context().setOffline(true);
  await service.dropSockets();
  // The answer is given while nothing can be sent. It has to be kept until the network returns and
  // must then still count as an answer.
  await button(anna, 'Ответить').click();
  await anna.waitForTimeout(3000);
  await anna.context().setOffline(false);
  for (const page of [anna, lev]) await expect(status(page)).toHaveText('Голосовой звонок');
  // The microphone must be on after the delayed start, which shows as a missing aria-pressed
  // attribute.
  await expect(button(anna, 'Выкл. микр.')).not.toHaveAttribute('aria-pressed');
});

test('whose phone has died in a call can call again at once, but nobody ends a call that is heard', async ({
  openAs,
}) => {
  const [phone, laptop, lev] = [await openAs('anna'), await openAs('anna'), await openAs('olshansky')];
  await call(phone, 'Аудиозвонок', 'Лев Ольшанский');
  await button(lev, 'Ответить').click();
  // Sound from the first device is needed before the second one calls. It shows that the running
  // call is alive and must be protected.
  await expect.poll(() => loudness(lev)).toBeGreaterThan(0.02);
  await call(laptop, 'Аудиозвонок', 'Лев Ольшанский');
  await expect(status(laptop)).toHaveText('Собеседник занят');
  await expect(status(lev)).toHaveText('Голосовой звонок');
  await expect(laptop.getByRole('dialog')).toBeHidden();

  // The page is crashed and not closed, so it cannot say that it leaves the call, much like a
  // phone that dies. The command may never be answered, which is why it is not awaited and a
  // rejection is swallowed.
  const session = await phone.context().newCDPSession(phone);
  session.send('Page.crash').catch(() => {}); // The page cannot answer any more.
  await laptop.waitForTimeout(1500); // Nobody calls again sooner.
  await call(laptop, 'Аудиозвонок', 'Лев Ольшанский');
  await button(lev, 'Ответить').click();
  for (const page of [laptop, lev]) await expect(status(page)).toHaveText('Голосовой звонок');
});

test('a call survives ten seconds without a network', async ({ visits, openAs }) => {
  const link = new CallLink();
  // The link has to be in place before the pages open, because it carries the call's own traffic
  // for each context.
  visits.onBegin = (context) => link.carry(context);
  const [anna, lev] = [await openAs('anna'), await openAs('olshansky')];
  await call(lev, 'Видеозвонок');
  await button(anna, 'Ответить').click();
  await expect.poll(() => movement(anna, THEIRS)).toBeGreaterThan(0.5);

  // Going offline does not stop a call's sound, as the next test shows, so the link must lose
  // everything as well: 1 loses all and 0 loses nothing.
  link.loss = 1;
  await lev.context().setOffline(true);
  await expect(status(anna)).toHaveText('Восстанавливаем соединение…');
  // This wait starts when Anna's page has already noticed the loss, so the whole gap is longer
  // than these four seconds.
  await lev.waitForTimeout(4000);
  link.loss = 0;
  await lev.context().setOffline(false);
  for (const page of [anna, lev]) {
    await expect(status(page)).toHaveText('Видеозвонок');
    await expect.poll(() => movement(page, THEIRS)).toBeGreaterThan(0.5);
    await expect.poll(() => loudness(page)).toBeGreaterThan(0.02);
  }
  link.close();
});

test('a call goes on while the service is away, and ends when one of the two hangs up', async ({ openAs, service }) => {
  const [anna, lev] = [await openAs('anna'), await openAs('olshansky')];
  await call(lev, 'Видеозвонок');
  await button(anna, 'Ответить').click();
  for (const page of [anna, lev]) await expect(status(page)).toHaveText('Видеозвонок');
  // All the given pages go offline before the sockets are cut, so none of them can connect again.
  // The sockets of other pages are cut too, but those can come back.
  const loseService = async (...pages: Page[]) => {
    for (const page of pages) await page.context().setOffline(true);
    await service.dropSockets();
  };
  const stillHear = async () => {
    for (const page of [anna, lev]) {
      await expect(status(page)).toHaveText('Видеозвонок');
      await expect.poll(() => loudness(page)).toBeGreaterThan(0.02);
    }
  };

  // The service gives up a side that is away for 18 seconds.
  await loseService(lev);
  // At 21 seconds, the wait is longer than the 18 after which the service gives up. The two must
  // go on talking all the same, also after Lev's page has reached the service again.
  await lev.waitForTimeout(21_000);
  await stillHear();
  await lev.context().setOffline(false);
  await lev.waitForTimeout(3000);
  await stillHear();

  // Neither side can reach the service now, so the hang-up has to travel over the connection
  // between the two pages.
  await loseService(anna, lev);
  await button(lev, 'Завершить').click();
  await expect(status(anna)).toHaveText('Звонок завершён');
});

test('the microphone, camera and audio output can change during a call', async ({ openAs }) => {
  const [anna, lev] = [await openAs('anna'), await openAs('olshansky')];
  await call(lev, 'Видеозвонок');
  await button(anna, 'Ответить').click();
  await expect(status(anna)).toHaveText('Видеозвонок');

  // Joins the ids of all the devices in the user's own picture into one text, so a change of
  // camera shows as a different text. Without a stream, the result is an empty text.
  const usedDevices = () =>
    lev.getByLabel('Ваше видео').evaluate((video: HTMLVideoElement) => {
      const tracks = video.srcObject instanceof MediaStream ? video.srcObject.getTracks() : [];
      return tracks.map((track) => track.getSettings().deviceId).join();
    });
  const before = await usedDevices();
  await button(lev, 'Повернуть').click();
  await expect.poll(usedDevices).not.toBe(before);
  // Chromium sends no video from its second fake camera.
  await button(lev, 'Повернуть').click();
  await expect.poll(usedDevices).toBe(before);
  await expect.poll(() => movement(anna, THEIRS)).toBeGreaterThan(0.5);

  // The microphone is disconnected.
  await lev.getByLabel('Ваше видео').evaluate((video: HTMLVideoElement) => {
    // A track that is stopped from code sends no "ended" event, so the page gets no notice of it
    // and the sound simply goes silent.
    if (video.srcObject instanceof MediaStream) video.srcObject.getAudioTracks()[0]?.stop();
  });
  await expect.poll(() => loudness(anna)).toBeLessThan(0.01);
  await button(lev, 'Микрофон').click();
  const picker = lev.getByRole('region', { name: 'Выбор микрофона и аудиоустройства' });
  await picker.getByRole('button', { name: 'Fake Audio Input 2' }).click();
  await expect(picker).toBeHidden();
  await expect.poll(() => loudness(anna)).toBeGreaterThan(0.02);

  // So is the camera.
  await lev.getByLabel('Ваше видео').evaluate((video: HTMLVideoElement) => {
    const [camera] = video.srcObject instanceof MediaStream ? video.srcObject.getVideoTracks() : [];
    camera?.stop();
    // Since stop() sends no such event, it is sent by hand here, as a camera that is really
    // unplugged would cause it.
    camera?.dispatchEvent(new Event('ended'));
  });
  await expect(anna.getByText('Камера собеседника выключена')).toBeVisible();
  await button(lev, 'Вкл. камеру').click();
  await expect.poll(() => movement(anna, THEIRS)).toBeGreaterThan(0.5);
});

/**
 * Makes requests for a camera fail as if another program were using it, while requests for sound
 * alone go through. The original is taken from the prototype each time, so a later call with true
 * undoes an earlier one instead of wrapping it. The change is lost when the page reloads.
 */
const setCameraFree = (page: Page, isFree: boolean) =>
  page.evaluate((free) => {
    const { mediaDevices } = navigator;
    const open = MediaDevices.prototype.getUserMedia.bind(mediaDevices);
    const fail = () => Promise.reject(new DOMException('Could not start video source', 'NotReadableError'));
    mediaDevices.getUserMedia = (wishes) => (wishes?.video && !free ? fail() : open(wishes));
  }, isFree);

test('a video call begins without a free camera, which can be switched on later', async ({ openAs }) => {
  const [anna, lev] = [await openAs('anna'), await openAs('olshansky')];
  for (const page of [anna, lev]) await setCameraFree(page, false);
  await call(lev, 'Видеозвонок');
  await button(anna, 'Ответить').click();
  for (const page of [anna, lev]) {
    await expect(status(page)).toHaveText('Видеозвонок');
    await expect(page.getByText('Камера собеседника выключена')).toBeVisible();
    await expect.poll(() => loudness(page)).toBeGreaterThan(0.02);
  }
  await button(anna, 'Вкл. камеру').click();
  await expect(anna.getByRole('alert')).toHaveText('Микрофон или камера уже используются другим приложением.');

  // Each pair holds the side that switches its camera on and the side that must see it. Sound is
  // checked again each time, because adding the picture must not break it.
  for (const [page, other] of [
    [anna, lev],
    [lev, anna],
  ] as const) {
    await setCameraFree(page, true);
    await button(page, 'Вкл. камеру').click();
    await expect.poll(() => movement(other, THEIRS)).toBeGreaterThan(0.5);
    await expect.poll(() => loudness(other)).toBeGreaterThan(0.02);
  }
});

test('a camera that is switched on before the first offer arrives is seen', async ({ openAs }) => {
  const [anna, lev] = [await openAs('anna'), await openAs('olshansky')];
  // Anna answers without a camera, so it can only be switched on after the call has been answered.
  await setCameraFree(anna, false);
  await anna.evaluate(() => {
    const { setRemoteDescription: apply } = RTCPeerConnection.prototype;
    // Holds each remote description until the test sends "offer-arrives", and then passes it to
    // the original. A plain function is used because the connection is reached through this.
    RTCPeerConnection.prototype.setRemoteDescription = async function (description) {
      await new Promise((resolve) => window.addEventListener('offer-arrives', resolve, { once: true }));
      return Reflect.apply(apply, this, [description]);
    };
  });
  await call(lev, 'Видеозвонок');
  await button(anna, 'Ответить').click();
  await expect(status(lev)).toHaveText('Соединяем…');
  await setCameraFree(anna, true);
  await button(anna, 'Вкл. камеру').click();
  // The camera must be on before the offer is let through. That is the order in which its picture
  // could get lost.
  await expect(button(anna, 'Выкл. камеру')).toBeVisible();
  await anna.evaluate(() => window.dispatchEvent(new Event('offer-arrives')));
  await expect.poll(() => movement(lev, THEIRS)).toBeGreaterThan(0.5);
});

test('a user without access to the microphone sees why, once', async ({ openAs, openShellAs }) => {
  const [anna, lev] = [await openAs('anna'), await openAs('olshansky')];
  // The two pages are refused in different ways: this one by the browser's own error, the phone by
  // a permission of its shell. Both must lead to the same explanation.
  await lev.evaluate(() => {
    navigator.mediaDevices.getUserMedia = () => Promise.reject(new DOMException('', 'NotAllowedError'));
  });
  const { page: phone } = await openShellAs('olshansky', {
    prepare: (shell) => {
      shell.phone.permissions.microphone = 'denied';
    },
  });
  for (const page of [lev, phone]) {
    await call(page, 'Аудиозвонок');
    await expect(status(page)).toHaveText('Не удалось позвонить');
    // Counting to one also fails if the explanation is shown twice.
    await expect(page.getByText('Разрешите доступ к микрофону и камере в настройках приложения.')).toHaveCount(1);
  }
  await expect(anna.getByRole('dialog')).toBeHidden();
});

test('whoever has switched off what calls need learns why they fail, and the caller does not wait', async ({
  openAs,
}) => {
  const [anna, lev] = [await openAs('anna'), await openAs('olshansky')];
  // Without this class the page cannot make a connection, although it can still ring and answer.
  await anna.evaluate(() => Reflect.deleteProperty(window, 'RTCPeerConnection'));
  await call(lev, 'Аудиозвонок');
  await button(anna, 'Ответить').click();
  const reason = anna.getByText('Звонки не поддерживаются этим браузером.');
  await expect(reason.first()).toBeVisible();
  await expect(status(lev)).toHaveText('Звонок завершён');

  // The earlier explanation has to be gone first, or the check after Anna's own call could pass on
  // the old text.
  await expect(reason).toHaveCount(0);
  await call(anna, 'Видеозвонок', 'Лев Ольшанский');
  await expect(reason).toBeVisible();
});

/** The id of the latest call that rings for somebody. */
function watchCallId(visits: Visits): () => string {
  let callId = '';
  // Listens to the sockets of every page in a new context. A frame with
  // "call:ringing",{"callId":"abc" yields abc, and any other frame leaves the last id in place.
  // Until the first ring, the id is empty.
  visits.onBegin = async (context) => {
    context.on('page', (page) => {
      page.on('websocket', (socket) => {
        socket.on('framereceived', ({ payload }) => {
          callId = /"call:ringing",{"callId":"([^"]+)/.exec(String(payload))?.[1] ?? callId;
        });
      });
    });
  };
  return () => callId;
}

test('a call that was answered on the phone’s own screen continues in the app and uses the phone’s audio routes', async ({
  visits,
  openAs,
  openShellAs,
}) => {
  const findCallId = watchCallId(visits);
  const lev = await openAs('olshansky');
  await call(lev, 'Аудиозвонок');
  await expect.poll(findCallId).not.toBe('');
  // Kept as a value, because findCallId moves on with each later ring.
  const callId = findCallId();

  const { page: anna, shell } = await openShellAs('anna', {
    prepare: ({ phone }) => {
      // The answer was given before the app opened, so it waits in the phone for the app to fetch
      // it. The check further down makes sure that it is cleared and cannot answer twice.
      phone.pendingCallAction = { callId, action: 'answer', actionId: 'answer-1' };
    },
  });
  const { phone } = shell;
  const asked = (method: string) => shell.calls.filter((one) => one.plugin === 'CallService' && one.method === method);
  await expect(status(anna)).toHaveText('Голосовой звонок');
  await expect.poll(() => loudness(anna)).toBeGreaterThan(0.02);
  expect(phone.pendingCallAction).toBeUndefined();
  // The phone must be told about the same call, with the caller's name as its title.
  expect(asked('start')[0]?.options).toEqual({ callId, title: 'Лев Ольшанский', isVideo: false });
  expect(phone.isAwake).toBe(true);

  await button(anna, 'Динамик').click();
  await expect.poll(() => phone.isSpeakerOn).toBe(true);
  await button(anna, 'Микрофон').click();
  // Choosing "Телефон" in the list has to switch the loudspeaker off again, which the button
  // "Динамик" switched on.
  await anna.getByRole('region').getByRole('button', { name: 'Телефон' }).click();
  await expect.poll(() => phone.isSpeakerOn).toBe(false);

  // The call is ended from the phone's side. The app must pass this on to the caller, stop the
  // phone's call service and let the screen sleep again.
  await shell.emit('CallService', 'action', { callId, action: 'end', actionId: 'end-1' });
  await expect(status(lev)).toHaveText('Звонок завершён');
  await expect.poll(() => asked('stop').length).toBe(1);
  await expect.poll(() => phone.isAwake).toBe(false);
});

test('a call for the phone’s other account is answered or declined in that account', async ({
  visits,
  openAs,
  openShellAs,
  service,
}) => {
  const findCallId = watchCallId(visits);
  const lev = await openAs('olshansky');
  // Marina's account is on screen and Anna's is the second one. Lev calls Anna, so the call is
  // meant for the account that is not shown.
  const { page, shell, secondId } = await openWithSecondAccount({ openShellAs, service }, 'marina', 'anna');
  const press = async (name: 'answer' | 'decline', callId: string) => {
    // The action is both left waiting in the phone and sent as an event, so the app can learn of
    // it either way. The recipient's id says which account it belongs to.
    const action = { callId, action: name, actionId: `${name}-1`, recipientUserId: secondId };
    shell.phone.pendingCallAction = action;
    await shell.emit('CallService', 'action', action);
  };
  await call(lev, 'Аудиозвонок');
  await expect.poll(findCallId).not.toBe('');
  const declinedId = findCallId();
  await press('decline', declinedId);
  await expect(status(lev)).toHaveText('Звонок отклонён');
  // Declining must not switch accounts, whereas answering below has to.
  expect(await userOnScreen(page)).not.toBe(secondId);

  await expect(lev.getByRole('dialog')).toBeHidden();
  await button(lev, 'Аудиозвонок').click();
  await lev.getByRole('dialog').getByRole('button', { name: 'Аудиозвонок' }).click();
  // The old id is still the latest until the new call rings, so the test waits for a different one
  // before it answers.
  await expect.poll(findCallId).not.toBe(declinedId);
  await press('answer', findCallId());
  await expect.poll(() => userOnScreen(page)).toBe(secondId);
  await expect(status(page)).toHaveText('Голосовой звонок');
  expect(shell.phone.pendingCallAction).toBeUndefined();

  // The question of another account's message is not hidden by the call.
  const data = { type: 'message', chatId: '1', recipientUserId: await service.idOf('marina') };
  await shell.tapPush({ id: 'p1', data });
  await shell.tapPush({ id: 'p1', data });
  await page.getByRole('dialog', { name: 'Подтвердите действие' }).getByRole('button', { name: 'Отмена' }).click();
  await expect(status(page)).toHaveText('Голосовой звонок');
});

test('a call also rings when the app is in the background, and is then reported as missed', async ({
  openAs,
  service,
  visits,
}) => {
  const vendor = await PushVendor.start();
  visits.onBegin = async (context) => {
    await subscribeAt(vendor, context);
    await standInForDesktop(context);
  };
  const igor = await openAs('igor', { worker: true });
  const worker = await PushWorker.of(igor);
  // The test push is repeated until the service reports one result. By then it knows the
  // subscription, and the page can go to the background.
  await expect.poll(async () => (await service.as('igor', 'POST /push/test')).results).toHaveLength(1);
  await putInBack(igor);

  visits.onBegin = async () => {};
  const lev = await openAs('olshansky');
  await call(lev, 'Аудиозвонок', 'Игорь Ладогин');
  const ring = await vendor.next((push) => push.content.data.type === 'incoming_call');
  // What the service sent to the push vendor is handed to the worker by the test, which then
  // checks what the worker shows.
  await worker.deliver(ring.content);
  const shown = async () => (await worker.shown()).map(({ body }) => body);
  await expect.poll(shown).toEqual(['Входящий звонок']);
  await button(lev, 'Завершить').click();
  await worker.deliver((await vendor.next((push) => push.content.data.type === 'call_missed')).content);
  // The whole list is compared, so the notice of the missed call must replace the ringing one and
  // not stand beside it.
  await expect.poll(shown).toEqual(['Пропущенный звонок']);
  vendor.close();
});
