/** The passcode: when it locks the app, what stays hidden, and how the user unlocks it. */

import type { Page } from '@playwright/test';
import { expect, test } from '../support/fixtures.ts';
import { usePasscode } from '../support/passcode.ts';

/**
 * In milliseconds, like the steps of the page's clock.
 */
const MINUTE = 60_000;

/**
 * The tests also use this to show that there is no lock: `toBeHidden` passes both for an invisible
 * dialog and for one that does not exist.
 */
const lock = (page: Page) => page.getByRole('dialog', { name: 'Приложение заблокировано' });
const keypad = (page: Page) => lock(page).getByRole('heading', { name: 'Введите код-пароль' });
const lockButton = (page: Page, name: string) => lock(page).getByRole('button', { name, exact: true });

test('nothing below the lock is accessible, and the right code unlocks the app', async ({ openShellAs }) => {
  const { page, shell } = await openShellAs('anna');
  await usePasscode(page, { shell });
  await expect(keypad(page)).toBeVisible();
  // This state belongs to the phone and not to the page, so it has to be polled. A plain `expect`
  // would read it once, perhaps too early.
  await expect.poll(() => shell.phone.isScreenSecure).toBe(true);

  // Taken before the back button is pressed, so that the comparison below shows that the press has
  // not left the page.
  const address = page.url();
  await shell.pressBack();
  for (let step = 0; step < 20; step += 1) {
    await page.keyboard.press('Tab');
    // Runs in the page after each Tab. The body counts as inside, because the focus rests there
    // when no element has it.
    const isInside = () =>
      document.activeElement === document.body || !!document.activeElement?.closest('[role=dialog]');
    expect(await page.evaluate(isInside)).toBe(true);
  }
  // Adds a button outside the lock while the lock is up. The frame in between gives the app time
  // to react to the new element before it asks for the focus.
  const isLateDialogFocused = await page.evaluate(async () => {
    const late = document.body.appendChild(document.createElement('button'));
    await new Promise(requestAnimationFrame);
    late.focus();
    return document.activeElement === late;
  });
  expect(isLateDialogFocused).toBe(false);
  expect(page.url()).toBe(address);

  await page.keyboard.type('1234');
  await expect(lock(page)).toBeHidden();
  await expect.poll(() => shell.phone.isScreenSecure).toBe(false);
  await expect(page.getByRole('heading', { name: 'Чаты', exact: true })).toBeFocused();
  // The counterpart to the checks above: after unlocking, an element of the app can take the focus
  // again.
  await page.locator('.list-pane button').first().focus();
  await expect(page.locator('.list-pane button').first()).toBeFocused();
});

test('the lock hides the app also when the own theme is transparent', async ({ openAs, service }) => {
  // The last two digits are the opacity: hexadecimal 80 is 128 of 255, so the background is about
  // half transparent.
  const light = { '--color-bg-canvas': '#eff2f980' };
  await service.as('igor', 'PUT /settings', { extendedSettings: { userTheme: { light }, themePreset: 'user' } });
  const page = await openAs('igor');
  await usePasscode(page);
  await expect(keypad(page)).toBeVisible();
  // The list and the theme must both be in place before the picture is taken. Otherwise nothing
  // could shine through, and the comparison would pass without proving anything.
  await expect(page.locator('.list-pane [role=group]').first()).toBeAttached();
  await expect(page.locator('html')).toHaveAttribute('style', /#eff2f980/);
  const locked = await page.screenshot();
  // Hides the app itself and takes a second picture. The two are equal byte for byte only if the
  // first one showed nothing of the app behind the lock.
  await page.locator('.app-root').evaluate((app) => app.style.setProperty('visibility', 'hidden'));
  expect(locked.equals(await page.screenshot())).toBe(true);
});

test('the passcode is not written into the open chat, but what follows is', async ({ openAs }) => {
  const page = await openAs('igor');
  await page.locator('.list-pane').getByRole('group', { name: 'Лев Ольшанский' }).press('Enter');
  const field = page.getByRole('textbox', { name: 'Сообщение' });
  await expect(field).toBeFocused();
  await usePasscode(page);
  await expect(keypad(page)).toBeVisible();
  // The field stays in the page under the lock. Its empty value after unlocking therefore shows
  // that the four digits went to the keypad alone.
  await expect(field).toHaveCount(1);
  await page.keyboard.type('1234');
  await expect(lock(page)).toBeHidden();
  await expect(field).toHaveValue('');
  // Typed without a click, so the focus must have returned to the field by itself.
  await page.keyboard.type('ok');
  await expect(field).toHaveValue('ok');

  const lockAndUnlock = async () => {
    // Makes the page look hidden, which brings up the lock. The property keeps this value
    // afterwards, and `configurable` lets the next call define it again without an error.
    await page.evaluate(() => {
      Object.defineProperty(document, 'visibilityState', { value: 'hidden', configurable: true });
      document.dispatchEvent(new Event('visibilitychange'));
    });
    await expect(keypad(page)).toBeVisible();
    await page.keyboard.type('1234');
    await expect(lock(page)).toBeHidden();
  };
  // The same after a press on an empty place of the chat.
  const pressBeside = async () => {
    for (let press = 0; press < 2; press += 1) await page.mouse.click(800, 300);
  };
  await pressBeside();
  await lockAndUnlock();
  await page.keyboard.type('!');
  await expect(field).toHaveValue('ok!');

  // The code needs no Enter. Whoever presses it nevertheless does not want to send what stands half written.
  await page.clock.setFixedTime(Date.now());
  // The time stands still from here on, so the Enter below comes 0 ms after unlocking by the
  // page's clock, however slow the machine is.
  await pressBeside();
  await lockAndUnlock();
  await page.keyboard.press('Enter');
  await expect(field).toHaveValue('ok!');
  // Two seconds later the same key sends the message, which the empty field shows.
  await page.clock.setFixedTime(Date.now() + 2000);
  await page.keyboard.press('Enter');
  await expect(field).toHaveValue('');

  // Whoever was at a message goes on there.
  const message = page.getByRole('article').last();
  await message.focus();
  await lockAndUnlock();
  await expect(message).toBeFocused();
});

test('a dialog that opens behind the lock has the keyboard only after it', async ({ openAs, visits }) => {
  // Must be set before `openAs`, because an init script only affects pages that load after it was
  // added. It runs before the page's own scripts, so the app finds no `ariaModal`.
  visits.onBegin = async (context) => {
    await context.addInitScript(() => Reflect.deleteProperty(Element.prototype, 'ariaModal')); // as in Firefox 115
  };
  const page = await openAs('igor');
  await usePasscode(page);
  await expect(keypad(page)).toBeVisible();
  // The event goes straight to the element. A real click would land on the lock, which lies on
  // top.
  await page.locator('.list-pane').getByRole('group', { name: 'Лев Ольшанский' }).dispatchEvent('click');
  await page.getByRole('button', { name: 'Аудиозвонок' }).dispatchEvent('click');
  const question = page.getByRole('dialog', { name: 'Подтвердите действие' });
  // Checks only that the dialog exists. It is open behind the lock, but the focus must stay with
  // the lock until the code is entered.
  await expect(question).toHaveCount(1);
  await expect(lock(page)).toBeFocused();
  await page.keyboard.type('1234');
  await expect(question).toBeFocused();
});

test('the lock covers every page of its user, and disappears when nobody is signed in', async ({ openAs }) => {
  const page = await openAs('igor');
  await usePasscode(page);
  await page.goto('/u/anna');
  await expect(keypad(page)).toBeVisible();
  await page.keyboard.type('1234');
  await expect(page.getByRole('button', { name: 'Открыть' })).toBeEnabled();

  await page.reload();
  await expect(keypad(page)).toBeVisible();
  // Ends the session but leaves the local storage as it is. The lock must therefore disappear
  // because nobody is signed in, not because its data is gone.
  await page.context().clearCookies();
  await page.reload();
  await expect(page.getByRole('button', { name: 'Войти и открыть' })).toBeEnabled();
  await expect(lock(page)).toBeHidden();
});

test('a new passcode also locks pages that are already open, and is removed with the last account', async ({
  openAs,
}) => {
  const page = await openAs('igor');
  await expect(page.locator('.list-pane')).toContainText('Лев');
  // A second page in the same context shares cookies and storage with the first, which was loaded
  // before there was a passcode.
  const other = await page.context().newPage();
  await other.goto('/m');
  await usePasscode(other);
  await expect(keypad(other)).toBeVisible();
  await other.keyboard.type('1234');
  // The first page has not been reloaded. It can only lock here if it has learned of the passcode
  // set in the other one.
  await page.evaluate(() => {
    Object.defineProperty(document, 'visibilityState', { value: 'hidden', configurable: true });
    document.dispatchEvent(new Event('visibilitychange'));
  });
  await expect(lock(page)).toBeVisible();

  await other.getByRole('button', { name: 'Настройки', exact: true }).click();
  await other.getByRole('button', { name: /^Аккаунт/ }).click();
  await other.getByRole('button', { name: /^Выйти/ }).click();
  await other.getByRole('button', { name: 'Выйти', exact: true }).last().click();
  await other.getByRole('button', { name: '@anna' }).click();
  await expect(other.locator('.list-pane')).toBeVisible();
  await expect(lock(other)).toBeHidden();
  await expect(other).toHaveURL(/\/m?$/);
});

test('a session that was ended elsewhere leaves nothing behind for the next user', async ({ openAs, service }) => {
  const page = await openAs('vera');
  await page.locator('.list-pane').getByRole('group').first().click();
  // Something must be in the cache first, or the zero at the end would prove nothing.
  await expect.poll(() => countCachedMessages(page)).toBeGreaterThan(0);
  await usePasscode(page);
  await expect(keypad(page)).toBeVisible();
  await service.as('vera', 'DELETE /sessions');
  await expect(page.getByRole('button', { name: 'Войти', exact: true })).toBeVisible();
  await expect.poll(() => countCachedMessages(page)).toBe(0);

  // Requests of the context share its cookies with the page, so the next page opens with the other
  // user signed in.
  await page.context().request.post('/__control/sign-in', { data: { login: 'igor' } });
  await page.goto('/m');
  await expect(page.locator('.list-pane')).toContainText('Лев');
  await expect(lock(page)).toBeHidden();
  await page.reload();
  await expect(page.locator('.list-pane')).toContainText('Лев');
  await expect(lock(page)).toBeHidden();
});

/**
 * Opens the database without a version, which takes the existing one as it is. The connection is
 * closed before the result is returned, because an open one would hold up an upgrade or a deletion
 * by the app.
 */
const countCachedMessages = (page: Page) =>
  page.evaluate(
    () =>
      new Promise<number>((resolve) => {
        indexedDB.open('chat-main').onsuccess = ({ target }) => {
          const db = (target as IDBOpenDBRequest).result;
          db.transaction('messages').objectStore('messages').count().onsuccess = (event) => {
            db.close();
            resolve((event.target as IDBRequest<number>).result);
          };
        };
      }),
  );

test('wrong codes block the keypad for a while, even after a reload', async ({ openAs }) => {
  const page = await openAs('igor');
  await usePasscode(page);
  // Installed before the reload, so that the reloaded page runs on this clock from its start.
  await page.clock.install();
  await page.reload();
  await expect(keypad(page)).toBeVisible();
  for (const code of ['0000', '4321']) {
    await page.keyboard.type(code);
    await page.clock.runFor(400);
    await expect(lock(page)).toContainText('Неверный код-пароль');
  }
  // The third wrong code in a row gets a different message: the keypad is now blocked.
  await page.keyboard.type('1111');
  await expect(lock(page)).toContainText('Слишком много попыток');
  await page.reload();
  // Matches 0:00 to 0:19, so the countdown goes on after the reload.
  await expect(lock(page).getByRole('timer')).toHaveText(/^0:[01]\d$/);
  // The right code, but typed during the block. The keypad is still there when the time is up, so
  // these digits had no effect and must be typed again.
  await page.keyboard.type('1234');
  await page.clock.runFor(15_000);
  await expect(keypad(page)).toBeVisible();
  await page.keyboard.type('1234');
  await expect(lock(page)).toBeHidden();
});

test('the app locks when it is not used, and a reload does not unlock it', async ({ openAs }) => {
  const page = await openAs('marina');
  await expect(page.locator('.app-root')).toBeVisible();
  await page.clock.install(); // Installed before the lock exists, because the clock starts at 1970 for a moment.
  await usePasscode(page, { after: MINUTE });
  await expect(page.locator('.app-root')).toBeVisible();
  const search = page.getByRole('button', { name: 'Поиск', exact: true });
  const uses = [
    () => page.mouse.click(5, 5),
    // Whoever speaks to the computer presses and writes without mouse and keys.
    () => search.evaluate((button: HTMLElement) => button.click()),
    () => page.keyboard.insertText('сад'),
  ];
  // Each use comes 50 s after the one before. That makes 150 s in total, well over the minute, so
  // the app stays open only if every kind of use restarts the count.
  for (const use of uses) {
    await page.clock.runFor(50_000);
    await use();
  }
  await page.clock.runFor(50_000);
  await expect(lock(page)).toBeHidden();
  // The last use was 50 s ago, and these 10 s complete the minute.
  await page.clock.runFor(10_000);
  await expect(keypad(page)).toBeVisible();
  await page.reload();
  await expect(keypad(page)).toBeVisible();

  await page.keyboard.type('1234');
  await expect(lock(page)).toBeHidden();
  await page.clock.runFor(MINUTE);
  await expect(keypad(page)).toBeVisible();
});

test('a phone locks after a long absence, and unlocks by fingerprint or face', async ({ openShellAs }) => {
  const { page, shell } = await openShellAs('vera');
  // Read anew at each request, so changing it later in the test changes the phone's next answer.
  let isRecognised = false;
  shell.answer('Biometrics', 'isAvailable', () => ({ available: true }));
  shell.answer('Biometrics', 'authenticate', () => ({ recognised: isRecognised }));
  await page.evaluate(() => localStorage.setItem('chat-lock-biometric-enabled', '1'));
  await expect(page.locator('.app-root')).toBeVisible();
  // Installed before the lock exists, because the clock starts at 1970 for a moment.
  await page.clock.install();
  await usePasscode(page, { after: MINUTE, shell });
  await expect(page.locator('.app-root')).toBeVisible();

  await shell.pause();
  // An absence of 30 s is shorter than the minute and must not lock. The second absence lasts the
  // full minute on its own.
  await page.clock.fastForward(MINUTE / 2);
  await shell.resume();
  await expect(lock(page)).toBeHidden();

  await shell.pause();
  await page.clock.fastForward(MINUTE);
  await shell.resume();
  await expect(keypad(page)).toBeVisible();
  await page.clock.runFor(1000);
  await expect(lockButton(page, 'Войти по отпечатку или лицу')).toBeEnabled();
  isRecognised = true;
  await lockButton(page, 'Войти по отпечатку или лицу').click();
  await expect(lock(page)).toBeHidden();
});

test('the form for the reset code is still there when the user returns from another app', async ({ openShellAs }) => {
  const { page, shell } = await openShellAs('marina', {
    prepare: (phone) => {
      phone.answer('Biometrics', 'isAvailable', () => ({ available: true }));
      phone.answer('Biometrics', 'authenticate', () => ({ recognised: true }));
    },
  });
  await page.evaluate(() => localStorage.setItem('chat-lock-biometric-enabled', '1'));
  await usePasscode(page, { shell });
  // Nobody types a code here: the phone recognises the user, and that alone opens the lock.
  await expect(page.locator('.list-pane')).toBeVisible();
  await expect(lock(page)).toBeHidden();
  await page.evaluate(() => {
    window.dispatchEvent(new CustomEvent('chat-open-section', { detail: { section: 'security' } }));
  });
  const requests: string[] = [];
  // Listens before the first press, so that the request for the first code is counted too.
  page.on('request', (request) => void requests.push(request.url()));
  await page.getByRole('button', { name: 'Сбросить' }).click();
  await page.getByRole('button', { name: 'Продолжить' }).click();
  const field = page.getByPlaceholder('Код из сообщения');
  await field.fill('12');
  // Leaving and returning must keep the two typed digits. It must not ask for a second code
  // either, so the count of requests stays at one.
  await shell.pause();
  await shell.resume();
  await expect(lock(page)).toBeHidden();
  await expect(field).toHaveValue('12');
  expect(requests.filter((url) => url.endsWith('/reset/request'))).toHaveLength(1);
});

test('a forgotten passcode can be removed with a code from the service', async ({ openAs, service }) => {
  const page = await openAs('pavel');
  await usePasscode(page);
  await lockButton(page, 'Забыли код?').click();
  const field = lock(page).getByPlaceholder('Код из сообщения');
  await expect(field).toBeFocused();
  await expect.poll(() => service.codes).toHaveLength(1);
  const [code = ''] = service.codes;

  // Typed key by key, so that the field handles the hyphen as a single input. It is dropped, and
  // three digits are not enough to confirm.
  await field.pressSequentially('12-3');
  await expect(field).toHaveValue('123');
  await expect(lockButton(page, 'Подтвердить')).toBeDisabled();
  // Picks a code that is certainly wrong: 0000, or 1111 if the real code happens to be 0000.
  await field.fill(code === '0000' ? '1111' : '0000');
  await field.press('Enter');
  await expect(lock(page).getByRole('alert')).toBeVisible();
  await lockButton(page, 'Отправить снова').click();
  await expect(field).toHaveValue('');
  await expect(field).toBeFocused();
  // Sending again adds a code to the list, so the newest one is the last.
  await field.fill(service.codes.at(-1) ?? '');
  await field.press('Enter');
  await expect(lock(page)).toBeHidden();
  // After a reload the app opens without a lock, so the passcode has been removed and not just
  // passed once.
  await page.reload();
  await expect(page.locator('.app-root')).toBeVisible();
  await expect(lock(page)).toBeHidden();
});
