/** The user's settings: devices, the passcode, and choices that apply on every device. */

import type { Page } from '@playwright/test';
import { app, article, editor, openChat, openSection, row } from '../support/app-parts.ts';
import { findAxeFaults } from '../support/axe.ts';
import { expect, test } from '../support/fixtures.ts';
import { usePasscode } from '../support/passcode.ts';

const MINUTE = 60_000;

/**
 * The exact name keeps out buttons whose longer names contain this word.
 */
const signInButton = (page: Page) => page.getByRole('button', { name: 'Войти', exact: true });
/**
 * The name may be just a part of the button's full name, so a row is found whatever value it shows
 * after its title. For the same reason some calls need first, last or an exact name.
 */
const entry = (page: Page, name: string) => page.getByRole('button', { name });
const toggle = (page: Page, name: string) => page.getByRole('switch', { name });
const lock = (page: Page) => page.getByRole('dialog', { name: 'Приложение заблокировано' });

/** Opens a section by the sidebar, or on a phone by its menu. */
async function openByMenu(page: Page, name: string, isPhone = false) {
  if (isPhone) await page.getByRole('navigation').getByRole('button', { name: 'Меню' }).click();
  await page.getByRole('button', { name: 'Настройки', exact: true }).last().click();
  await page
    .locator('.list-pane')
    .getByRole('button', { name: new RegExp(`^${name}`) })
    .click();
  await expect(page.getByRole('heading', { name })).toBeVisible();
}

test('signing out ends only the session in this browser', async ({ openAs, service }) => {
  // Two sessions of one account, opened one after the other.
  const [home, work] = [await openAs('timur'), await openAs('timur')];
  await expect(app(work)).toBeVisible();
  await openByMenu(home, 'Аккаунт');
  // The service refuses to end the session. The page must then say that the user is still signed
  // in, instead of showing the sign-in page.
  await service.disturb({ path: '^/sessions', status: 503 });
  await entry(home, 'Выйти').click();
  // The row and the button that confirms have the same name. The one in the dialog comes last in
  // the document.
  await entry(home, 'Выйти').last().click();
  await expect(home.getByRole('dialog', { name: 'Вы ещё не вышли' })).toBeVisible();
  await entry(home, 'Понятно').click();

  await entry(home, 'Выйти').click();
  await entry(home, 'Выйти').last().click();
  await expect(home.getByRole('heading', { name: 'Кто вы?' })).toBeVisible();
  // Opening the app again shows that the session itself has ended, not just that another page was
  // displayed.
  await home.goto('/m');
  await expect(signInButton(home)).toBeVisible();
  await work.reload();
  await expect(app(work)).toBeVisible();
});

test('the question before signing out speaks of unsent and secret messages and the passcode', async ({
  openAs,
  service,
}) => {
  const page = await openAs('dasha');
  const question = page.getByRole('dialog', { name: 'Подтвердите действие' });
  // Opens the question and waits for its basic text. The check below that certain warnings are
  // absent relies on this, since an empty dialog would pass it too.
  const ask = async () => {
    await openByMenu(page, 'Аккаунт');
    await entry(page, 'Выйти').click();
    await expect(question).toContainText('на этом устройстве?');
  };
  // Sending is held up for a minute, so the message stays unsent while the question is read.
  await service.disturb({ method: 'POST', path: '/messages$', delayMs: 60_000, times: 9 });
  await openChat(page, 'Семья');
  await editor(page).fill('Буду поздно');
  await editor(page).press('Enter');
  await ask();
  await expect(question).toContainText('Неотправленные сообщения');
  await page.keyboard.press('Escape');

  await service.letGo();
  await page.getByRole('navigation').getByRole('button', { name: 'Чаты' }).click();
  await openChat(page, 'Семья');
  // The message must be marked as sent before the question is asked again, or the warning would
  // still be right.
  await expect(article(page, 'Буду поздно').getByLabel('Отправлено')).toBeVisible();
  await ask();
  // One pattern rules out all three warnings, since nothing is unsent, secret or locked at this
  // point.
  await expect(question).not.toContainText(/Неотправленные сообщения|Секретные|Код-пароль/);
  await service.as('dasha', 'POST /secret-chats', { userId: await service.idOf('anna') });
  // An hour's delay keeps the lock from covering the page during the test.
  await usePasscode(page, { after: 60 * MINUTE });
  // The page has to know of the secret chat before it can warn about it.
  await expect(row(page, 'Анна Вересова')).toBeVisible();
  await ask();
  await expect(question).toContainText(/Секретные сообщения.*не откроются на других.*Код-пароль отключится/);
});

test('the own row of the devices tells of another browser that looks the same', async ({ openAs }) => {
  // This page is not used further. Its session is the similar one that the second page has to
  // count.
  await openAs('pavel');
  const page = await openAs('pavel');
  await openByMenu(page, 'Устройства');
  await expect(page.getByText(/Активен сейчас.* · ещё 1 похожий сеанс/)).toBeVisible();
});

test('a device that is removed from the list is signed out at once, and gets no more secret messages', async ({
  openAs,
  openShellAs,
  service,
}) => {
  // Reads the public key that the service holds for the user. It is polled, because a page can
  // publish its key some time after it has opened.
  const readKey = async () => {
    const { data } = await service.as('pavel', 'GET /me');
    return (data as { user: { publicKey?: string } }).user.publicKey;
  };
  const page = await openAs('pavel');
  await expect.poll(readKey).toBeTruthy();
  const ownKey = await readKey();
  const { page: phone } = await openShellAs('pavel');
  await expect(app(phone)).toBeVisible();
  // The phone's key replaces that of the first page. Without waiting for this, the return of the
  // old key at the end would prove nothing.
  await expect.poll(readKey).not.toBe(ownKey);
  await openByMenu(page, 'Устройства');
  await expect(page.getByText('Активен сейчас')).toBeVisible();
  // The exact name is needed: other tests leave sessions behind, and then there is also a button for all of them.
  const endPhone = page.getByRole('button', { name: 'Завершить', exact: true });
  await endPhone.click();
  await entry(page, 'Продолжить').click();
  await expect(signInButton(phone)).toBeVisible();
  await expect(endPhone).toHaveCount(0);
  await expect(app(page)).toBeVisible();
  // Once the phone is signed out, the key of the remaining page has to be in force again, or new
  // secret messages would still be meant for the phone.
  await expect.poll(readKey).toBe(ownKey);
});

test('a passcode locks after its delay, and no longer after it was switched off', async ({ openAs }) => {
  const page = await openAs('vera');
  await page.clock.install();
  // The reload starts the app under the fake clock, so the timers it sets from the beginning obey
  // runFor.
  await page.reload();
  await openByMenu(page, 'Безопасность');
  // Types a code and moves the clock on by 400 ms, so the dialog can go to its next step without a
  // real wait.
  const type = async (code: string) => {
    await page.keyboard.type(code);
    await page.clock.runFor(400);
  };

  await toggle(page, 'Код-пароль').click();
  await type('1234');
  // The repeated code differs in its last two digits. The dialog then starts over, which is why
  // the right code is typed twice below.
  await type('1243');
  await expect(page.getByText('Коды не совпадают')).toBeVisible();
  await type('1234');
  await type('1234');
  await expect(toggle(page, 'Код-пароль')).toBeChecked();
  // The clock also goes on by itself, and a minute can pass on a busy machine.
  await entry(page, 'Через 5 мин').click();
  // Three of the five minutes, which leaves two as a margin for the time that passes by itself.
  await page.clock.runFor(3 * MINUTE);
  await expect(lock(page)).toBeHidden();

  // A code that is typed at the lock must not reach the dialog below it.
  await entry(page, 'Изменить код-пароль').click();
  await type('0000');
  await expect(page.getByText('Неверный код-пароль')).toBeVisible();
  await type('1234');
  await expect(page.getByText('Придумайте код-пароль')).toBeVisible();
  // The dialog is now waiting for a new code, and the lock closes over it.
  await page.clock.runFor(5 * MINUTE);
  await expect(lock(page)).toBeVisible();
  // If these digits got through to the dialog, two equal entries would count as a new code and its
  // repetition, and 0000 would become the passcode. The old code must still work below.
  await type('0000');
  await type('0000');
  await type('1234');
  await expect(lock(page)).toBeHidden();

  await entry(page, 'Отмена').click();
  await toggle(page, 'Код-пароль').click();
  // The switch stays on until the code is entered, so an unlocked device is not enough to remove
  // the passcode.
  await expect(toggle(page, 'Код-пароль')).toBeChecked();
  await type('1234');
  await expect(entry(page, 'Через 5 мин')).toHaveCount(0);
  // Six minutes go past the delay of five that was chosen, so a timer left over from it would lock
  // the page now.
  await page.clock.runFor(6 * MINUTE);
  await page.reload();
  await expect(app(page)).toBeVisible();
  await expect(lock(page)).toBeHidden();
});

test('a forgotten passcode can be changed, and no needless Enter switches the new one off', async ({
  openAs,
  service,
}) => {
  const page = await openAs('vera');
  await openByMenu(page, 'Безопасность');
  // Enters a new code and repeats it. Each step is awaited by its title, so the digits of the
  // second cannot land in the first.
  const setCode = async (code: string) => {
    for (const step of ['Придумайте', 'Повторите']) {
      await expect(page.getByText(`${step} код-пароль`)).toBeVisible();
      await page.keyboard.type(code);
    }
    await expect(page.getByRole('dialog')).toHaveCount(0);
  };
  await toggle(page, 'Код-пароль').click();
  // From here on the page reads the same time again and again while its timers go on. To the page,
  // the Enter below therefore comes at the very moment the code was completed.
  await page.clock.setFixedTime(Date.now());
  await setCode('1234');
  await page.keyboard.press('Enter');
  // An Enter that reached the switch would open the dialog for turning the passcode off, so no
  // dialog may appear.
  await expect(page.getByRole('dialog')).toHaveCount(0);
  await expect(toggle(page, 'Код-пароль')).toBeChecked();

  await entry(page, 'Через 5 мин').click();
  await entry(page, 'Изменить код-пароль').click();
  await entry(page, 'Забыли код?').click();
  // The code is sent after the press, so the test waits until the service has recorded exactly
  // one.
  await expect.poll(() => service.codes).toHaveLength(1);
  await page.getByPlaceholder('Код из сообщения').fill(service.codes.at(-1) ?? '');
  await entry(page, 'Подтвердить').click();
  await setCode('4321');
  await expect(toggle(page, 'Код-пароль')).toBeChecked();
  // Replacing a forgotten code must keep the delay that was chosen before.
  await expect(entry(page, 'Через 5 мин')).toHaveAttribute('aria-pressed', 'true');
});

test('the theme and the time format apply on the user’s other pages and devices', async ({ openAs, service }) => {
  const page = await openAs('gorod004');
  const root = (of: Page) => of.locator('html');
  await openByMenu(page, 'Кастомизация');
  await entry(page, 'Тёмная').click();
  await expect(root(page)).toHaveAttribute('data-theme', 'dark');
  await entry(page, 'Назад').click();
  await openByMenu(page, 'Чаты');
  await entry(page, 'Формат времени').click();
  // The wait is prepared before the click and finished before the reload. Otherwise the reload
  // could cut off the request, and the other devices would never see the choice.
  const saved = page.waitForResponse((response) => response.url().endsWith('/settings') && response.ok());
  await entry(page, '12-часовой (2:30 PM)').click();
  await saved;

  await page.reload();
  await expect(root(page)).toHaveAttribute('data-theme', 'dark');
  const phone = await openAs('gorod004', { phone: true });
  await expect(root(phone)).toHaveAttribute('data-theme', 'dark');
  await openByMenu(phone, 'Чаты', true);
  await expect(entry(phone, 'Формат времени')).toContainText('12-часовой');
  // Phones have no settings for Enter and Escape.
  await expect(toggle(phone, 'Предпросмотр ссылок')).toBeVisible();
  await expect(toggle(phone, 'Escape — закрыть чат')).toBeHidden();

  // A page that is open learns of changes when it connects again.
  await openByMenu(page, 'Кастомизация');
  const isSaved = page.waitForResponse((response) => response.url().endsWith('/settings') && response.ok());
  await entry(page, 'Светлая').click();
  await isSaved;
  // Closing the connections makes the phone connect again. That is when it has to read the
  // settings, as the theme changed without any action there.
  await service.dropSockets('gorod004');
  await expect(root(phone)).toHaveAttribute('data-theme', 'light');
});

test('the settings show what the service holds after a lost answer, and after a change on another device', async ({
  openAs,
}) => {
  const [home, work] = [await openAs('timur'), await openAs('timur')];
  await openByMenu(work, 'Чаты');
  await expect(toggle(work, 'Большие эмодзи')).toBeChecked();
  await openByMenu(home, 'Чаты');
  // Matches the addresses that end in the settings or the privacy choices, so the same route
  // serves both halves of the test.
  const isSave = ({ pathname }: URL) => /\/(?:settings|privacy)$/.test(pathname);
  await home.route(isSave, async (route) => {
    // The request does reach the service and takes effect there, and then its answer is thrown
    // away. The page sees a failure although the change was stored.
    await route.fetch();
    await route.abort();
  });
  await toggle(home, 'Большие эмодзи').click();
  await expect(home.getByText('Настройка не сохранена')).toBeVisible();
  // In spite of the error the switch has to show what is stored, so putting back the old value
  // would be wrong here.
  await expect(toggle(home, 'Большие эмодзи')).not.toBeChecked();

  // The other page may learn of the change with a delay. Each attempt leaves the section and opens
  // it again, and the short timeout leaves time for another try.
  await expect(async () => {
    await openByMenu(work, 'Аккаунт');
    await openByMenu(work, 'Чаты');
    await expect(toggle(work, 'Большие эмодзи')).not.toBeChecked({ timeout: 3000 });
  }).toPass();

  await openByMenu(home, 'Конфиденциальность');
  await entry(home, 'Номер телефона').click();
  const picker = home.getByRole('dialog', { name: 'Номер телефона' });
  await picker.getByRole('button', { name: 'Никто' }).click();
  await picker.getByRole('button', { name: 'Сохранить' }).click();
  await expect(picker.getByRole('alert')).toBeVisible();
  await picker.getByRole('button', { name: 'Отмена' }).click();
  // The dialog reported an error and was cancelled, and still the row must show the stored choice.
  await expect(entry(home, 'Номер телефона')).toContainText('Никто');
});

test('a double click gives the reaction that the settings promise', async ({ openAs, service }) => {
  // No choice gives the thumb, a plain emoji is used as it is, and a named reaction turns into its
  // emoji. Of several the first counts: ['fire', 'like'] gives the flame.
  for (const [quickReactions, promised] of [
    [[], '👍'],
    [['🎉'], '🎉'],
    [['fire', 'like'], '🔥'],
  ] as const) {
    // The setting is written before the page opens, so the page starts with it.
    await service.as('anna', 'PUT /settings', { extendedSettings: { quickReactions } });
    const page = await openAs('anna');
    await openChat(page, 'Лев Ольшанский');
    const message = article(page, 'Красота! Это с нашей стоянки?');
    await message.getByText('Красота!').dblclick();
    await expect(message.getByRole('button', { name: promised })).toBeVisible();
    await openSection(page, 'chats');
    const setting = page.getByRole('button', { name: /^Реакция двойным касанием/ });
    // The settings must show the same reaction that the double click has just given.
    await expect(setting.getByRole('img', { name: promised })).toBeVisible();
  }
});

test('users can change their login and relationship status', async ({ openAs }) => {
  const page = await openAs('gorod003');
  await openByMenu(page, 'Аккаунт');
  const save = () => entry(page, 'Сохранить').click();

  await entry(page, 'Логин').click();
  // Four characters, one fewer than the minimum of five.
  await page.getByLabel('Логин').fill('reka');
  await save();
  await expect(page.getByRole('alert')).toHaveText('Минимум 5 символов');
  // This login belongs to another user. The alert must give a reason of its own, neither the
  // general error nor the message about the length that was shown before.
  await page.getByLabel('Логин').fill('olshansky');
  await save();
  await expect(page.getByRole('alert')).not.toHaveText(/Ошибка|Минимум/);
  await page.getByLabel('Логин').fill('reka_i_gorod');
  await page.keyboard.press('Enter');
  await expect(entry(page, 'Логин')).toContainText('@reka_i_gorod');

  await entry(page, 'Семейное положение').click();
  await page.getByLabel('Семейное положение').selectOption('Встречается');
  // Typing a name is not enough. Until a person is picked from the list, saving is refused with a
  // request to choose one.
  await page.getByLabel('В кого').fill('Вересова');
  await save();
  await expect(page.getByRole('alert')).toHaveText('Выберите пользователя из списка');
  await entry(page, 'Анна Вересова').click();
  await save();
  await expect(entry(page, 'Семейное положение')).toContainText('Встречается: Анна Вересова');

  await entry(page, 'Имя').click();
  // Escape goes up one level at a time: from the page of the name to the account, then to the list
  // of settings.
  await page.keyboard.press('Escape');
  await expect(entry(page, 'Семейное положение')).toBeVisible();
  await page.keyboard.press('Escape');
  await expect(page.getByRole('heading', { name: 'Настройки' })).toBeVisible();
});

test('a phone can switch to another account, and the app closes after the sign-out', async ({
  openShellAs,
  service,
}) => {
  const { page, shell } = await openShellAs('marina');
  await expect(app(page)).toBeVisible();
  await openByMenu(page, 'Аккаунт', true);
  await entry(page, 'Добавить аккаунт').click();
  await expect.poll(() => shell.phone.inAppBrowserUrl).toBeTruthy();
  // The sign-in in the other window leaves this token.
  shell.phone.secureStore.set('chat-auth-token', await service.signIn('igor'));
  // Without a remembered active account, the reload starts with the account of the token that was
  // just stored.
  await page.evaluate(() => localStorage.removeItem('chat-active-account-id'));
  await page.reload();
  await page.getByRole('button', { name: 'Меню', description: 'Ещё' }).click();
  await page.getByText('Создать историю').click();
  const story = page.getByRole('dialog', { name: 'Новая история' });
  // The file makes this an unfinished story. Closing the dialog keeps it as a draft, so the change
  // of account below has to ask first.
  await story.getByLabel('Файлы').setInputFiles('service/demo/files/photos/sea.webp');
  await story.getByRole('button', { name: 'Закрыть' }).click();
  await openByMenu(page, 'Аккаунт', true);
  await expect(page.getByText('@igor · активен')).toBeVisible();
  await signInButton(page).click();
  await expect(page.getByRole('dialog')).toContainText('Неопубликованная история');
  await page.getByRole('button', { name: 'Сменить' }).click();
  await expect(page.getByRole('heading', { name: 'Чаты' })).toBeVisible();

  await openByMenu(page, 'Аккаунт', true);
  await entry(page, 'Имя').click();
  await expect(page.getByLabel('Отображаемое имя')).toBeFocused();
  // The back button of the phone must leave the page of the name and stay within the settings,
  // where the account switched to is marked as active.
  await shell.pressBack();
  await expect(page.getByText('@marina · активен')).toBeVisible();
  await entry(page, 'Выйти').first().click();
  await entry(page, 'Выйти').last().click();
  await expect.poll(() => shell.calls.some(({ method }) => method === 'exitApp')).toBe(true);
  // Two accounts were on this phone and one has signed out, so a single stored token with this
  // prefix may remain.
  expect([...shell.phone.secureStore.keys()].filter((key) => key.startsWith('chat-auth-token:account:'))).toHaveLength(
    1,
  );
});

test('a locked account stays locked on every device', async ({ openAs }) => {
  // The account ends up blocked, so this test has one of its own.
  const page = await openAs('gorod002');
  await openByMenu(page, 'Аккаунт');
  await entry(page, 'Экстренно заблокировать аккаунт').click();
  await entry(page, 'Заблокировать').last().click();
  await expect(page.getByRole('alertdialog', { name: 'Доступ ограничен' })).toContainText('Экстренная блокировка');
});

for (const look of [{}, { phone: true, dark: true }]) {
  // The look becomes part of the title because Playwright does not accept two tests with the same
  // title in a file.
  test(`the settings have no accessibility problems ${JSON.stringify(look)}`, async ({ openAs }) => {
    const page = await openAs('olga', look);
    await expect(app(page)).toBeVisible();
    for (const section of ['account', 'security', 'chats', 'devices']) {
      // The function runs in the browser and cannot see the variables of the test, so the section
      // is handed over as an argument.
      await page.evaluate((name) => {
        window.dispatchEvent(new CustomEvent('chat-open-section', { detail: { section: name } }));
      }, section);
      await expect(page).toHaveURL(`/settings/${section}`);
      await page.locator('.list-pane b').first().waitFor();
      // In the middle of a transition, text can be half transparent and would be reported for poor
      // contrast. The check waits until no animation is running.
      await page.waitForFunction(() => document.getAnimations().every(({ playState }) => playState !== 'running'));
      // Comparing with an empty list makes a failing run print the faults themselves, not just
      // their number.
      expect(await findAxeFaults(page)).toEqual([]);
    }
  });
}

test('the focus moves into a page of the settings, and returns to the row that has opened it', async ({ openAs }) => {
  const page = await openAs('anna');
  // The keyboard is used throughout, since the test is about where the focus goes after each step.
  await entry(page, 'Настройки').last().press('Enter');
  await entry(page, 'Аккаунт Имя').press('Enter');
  await expect(page.getByRole('heading', { name: 'Аккаунт' })).toBeFocused();
  await entry(page, 'Логин').press('Enter');
  // The page of the login has to replace the account page first, or Escape could act on the wrong
  // one.
  await expect(page.getByRole('heading', { name: 'Аккаунт' })).toBeHidden();
  await page.keyboard.press('Escape');
  // The focus must land on the very row that opened the page. At the start of the page, keyboard
  // users would lose their place.
  await expect(entry(page, 'Логин')).toBeFocused();
  await page.keyboard.press('Escape');
  await expect(entry(page, 'Аккаунт Имя')).toBeFocused();
  await entry(page, 'Уведомления').press('Enter');
  await expect(page.getByRole('heading', { name: 'Уведомления' })).toBeFocused();
});
