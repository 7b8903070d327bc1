/*
 * Drives the sharing of positions through real pages and checks what the sender, the receiver and
 * the sender's other device show. The helpers set a position, open the place dialog and start a
 * share of one hour. Tests then end or prevent that share in different ways, and compare the cards
 * in the chat with localStorage, the service's list of changes or the phone's own record. Where a
 * test sets a position with stand and then starts a share, stand must come first, because the
 * dialog needs a position. The last tests break or replace the map service and check what a place
 * shows then.
 */
import type { Page } from '@playwright/test';
import { button, openChat, openSection } from '../support/app-parts.ts';
import { expect, test } from '../support/fixtures.ts';
import { openWithSecondAccount } from '../support/phone-accounts.ts';
import { holdPosition } from '../support/position.ts';

/**
 * Cards print five decimals, so this place reads "60.16952, 29.70418" and a latitude of 60.2 reads
 * "60.20000". The accuracy comes back as "±12 м" on the button that sends the current point.
 */
const FERRY = { latitude: 60.16952, longitude: 29.70418, accuracy: 12 };

/**
 * Finds cards by part of their text, at the moment of each use. A card whose title changes, as
 * when a share ends, therefore drops out of a locator made with the old title.
 */
const card = (page: Page, title: string) => page.getByRole('article').filter({ hasText: title });

/**
 * Works on the whole browser context, so the permission and the position outlast a reload. Later
 * moves need only setGeolocation.
 */
async function stand(page: Page, place = FERRY): Promise<void> {
  await page.context().grantPermissions(['geolocation']);
  await page.context().setGeolocation(place);
}

/**
 * Leaves the dialog open and does not wait for a position, so that callers can also check a
 * refused or a delayed one.
 */
async function openPlaces(page: Page): Promise<void> {
  await button(page, 'Прикрепить').click();
  await button(page, 'Место').click();
}

/**
 * Returns only when no dialog is left, so callers can go on with the chat behind it at once. The
 * page needs a position before this call.
 */
async function shareForAnHour(page: Page): Promise<void> {
  await openPlaces(page);
  await page.getByRole('checkbox', { name: 'Онлайн-геолокация' }).check();
  await button(page, '1 час').click();
  await page.getByRole('button', { name: 'Начать передачу геопозиции' }).click();
  await expect(page.getByRole('dialog')).toHaveCount(0);
}

test('a live position moves for the other person, survives a reload, and can be ended on another device', async ({
  openAs,
  service,
}) => {
  // One user has two sessions here, a desktop that sends its position and a phone that only
  // watches and later ends the share.
  const [igor, phone, timur] = await Promise.all([openAs('igor'), openAs('igor', { phone: true }), openAs('timur')]);
  await stand(igor);
  for (const page of [igor, phone]) await openChat(page, 'Тимур Рахманов');
  await openChat(timur, 'Игорь Ладогин');
  await shareForAnHour(igor);
  const seen = card(timur, 'Геолокация онлайн');
  await expect(seen).toContainText('60.16952, 29.70418');
  await expect(seen).toContainText('Передача до');

  // Gives null when the key is absent. The last check of this test relies on that.
  const shares = () => igor.evaluate(() => localStorage.getItem('chat:live-location-shares:v1'));
  // The reload must wait for this entry. Otherwise the page could go before it has stored what it
  // needs to take the share up again.
  await expect.poll(shares).toContain('refreshToken');
  await igor.reload();
  // Moves only after the reload, so the new latitude on the other person's card proves that the
  // reloaded page still sends.
  await igor.context().setGeolocation({ ...FERRY, latitude: 60.2 });
  await expect(button(igor, /^Тимур Рахманов.*геопозиции продолжается/)).toBeVisible();
  await expect(seen).toContainText('60.20000, 29.70418');

  await seen.click({ button: 'right', position: { x: 40, y: 10 } });
  await timur.getByRole('menuitem', { name: 'Обновить геопозицию' }).click();
  await expect(timur.getByText('Запрашиваем геопозицию')).toBeVisible();
  // Grows by 0.00001 with each attempt, so that each one is a change: 60.30001, then 60.30002. The
  // later check for "60.300" holds for up to 99 attempts, since the hundredth would give 60.30100.
  let latitude = 60.3;
  await expect(async () => {
    // The browser reports a position only when it changes.
    await igor.context().setGeolocation({ ...FERRY, latitude: (latitude += 0.00001) });
    // The short limit ends a vain attempt after a second, so that toPass can move the position
    // again.
    await expect(timur.getByText('Геопозиция обновлена')).toBeVisible({ timeout: 1000 });
  }).toPass();
  await expect(seen).toContainText('60.300');

  await card(phone, 'Геолокация онлайн').getByText('Передача до').tap();
  await expect(phone.getByRole('menuitem', { name: 'Обновить геопозицию' })).toBeVisible();
  await phone.keyboard.press('Escape');

  // A copy no longer moves. So it must not look like the present place.
  const messageId = Number(await seen.locator('xpath=ancestor-or-self::*[@data-msg-id]').getAttribute('data-msg-id'));
  // The path "/m/42" gives "42". The copy goes into the same chat, where its different title tells
  // it from the live card.
  const targetChatId = /\/m\/(\d+)/.exec(timur.url())?.[1];
  await service.as('timur', 'POST /messages/forward', { messageIds: [messageId], targetChatId });
  await expect(card(timur, 'Геопозиция')).toContainText('Последнее обновление');

  // The phone ends a share that the desktop runs. The card keeps the last place, and the desktop
  // must drop its stored entry by itself.
  await button(phone, 'Остановить').click();
  await expect(card(timur, 'Передача завершена')).toContainText('60.300');
  await expect.poll(shares).toBeNull();
});

test('after a failed sign-out, a live position goes on, or its user is told that it has ended', async ({
  openAs,
  service,
}) => {
  const igor = await openAs('igor');
  await stand(igor);
  await openChat(igor, 'Тимур Рахманов');
  await shareForAnHour(igor);
  const shares = () => igor.evaluate(() => localStorage.getItem('chat:live-location-shares:v1'));
  await expect.poll(shares).toContain('refreshToken');
  await openSection(igor, 'account');
  const exit = igor.getByRole('button', { name: 'Выйти' });
  // Two buttons can bear this name, one in the section and one in the question that the first
  // press opens. Locators are resolved at each click, so last() can reach the button that has just
  // appeared. Closing the notice at the end makes a second call possible.
  const failToLeave = async () => {
    await exit.first().click();
    await exit.last().click();
    await expect(igor.getByText('Вы ещё не вышли')).toBeVisible();
    await button(igor, 'Понятно').click();
  };

  // The section must be there before the network goes, because nothing more can be loaded offline.
  await expect(exit).toBeVisible();
  await igor.context().setOffline(true);
  await failToLeave();
  // Nothing could reach the service, so the share is still stored and goes on.
  await expect.poll(shares).toContain('refreshToken');

  await igor.context().setOffline(false);
  // Now requests get through, but the one that deletes the session is answered with 503. The user
  // stays signed in while the share has ended, and must be told so.
  await service.disturb({ method: 'DELETE', path: '^/sessions', status: 503 });
  await failToLeave();
  await expect(igor.getByText('Передача геопозиции завершена')).toBeVisible();
});

test('a live position ends when its user blocks the other person, even on another device', async ({
  openAs,
  service,
}) => {
  const igor = await openAs('igor');
  await stand(igor);
  await openChat(igor, 'Тимур Рахманов');
  await shareForAnHour(igor);
  await expect(card(igor, 'Геолокация онлайн')).toBeVisible();
  // Goes straight to the service, as another device would. The open page has to learn of the block
  // without a press of its own.
  await service.as('igor', `POST /users/${await service.idOf('timur')}/block`, { blocked: true });
  await expect(card(igor, 'Передача завершена')).toBeVisible();
  // Not every service ends it by itself.
  await expect.poll(() => service.changesBy('igor')).toContain('POST /live-location');
});

test('whoever ends the later of two live positions is led to the earlier one', async ({ openAs }) => {
  const [igor, timur] = await Promise.all([openAs('igor'), openAs('timur')]);
  await stand(igor);
  await igor.evaluate(() => {
    // The browser reports a position only when it changes.
    const position = { coords: { latitude: 60, longitude: 30, accuracy: 5 }, timestamp: Date.now() };
    // Answers at once with the same place however often it is asked, so the second share gets a
    // position too. It lasts until the page is loaded anew.
    navigator.geolocation.getCurrentPosition = (succeed) => succeed(position as GeolocationPosition);
  });
  await openChat(igor, 'Тимур Рахманов');
  await openChat(timur, 'Игорь Ладогин');
  // Waits for each card before the next share starts, which settles which of the two is the later
  // one.
  for (const count of [1, 2]) {
    await shareForAnHour(igor);
    await expect(card(timur, 'Геолокация онлайн')).toHaveCount(count);
  }
  // By key: a click would be dropped where the button has just moved.
  await expect(button(igor, 'Остановить')).toHaveCount(2);
  await button(igor, 'Остановить').last().press('Enter');
  await button(igor, /^Тимур Рахманов.*Ещё одна передача вашей геопозиции продолжается/).click();
  // Without last(), Playwright demands a single match. So this press also shows that only one
  // share can still be stopped.
  await button(igor, 'Остановить').press('Enter');
  await expect(card(timur, 'Передача завершена')).toHaveCount(2);
  await expect(igor.getByText('Ещё одна передача')).toHaveCount(0);
});

test('closing the dialog while it looks for the position keeps a live position from starting', async ({
  openAs,
  service,
}) => {
  const igor = await openAs('igor');
  await stand(igor);
  await openChat(igor, 'Тимур Рахманов');
  await openPlaces(igor);
  const dialog = igor.getByRole('dialog', { name: 'Место' });
  await igor.getByRole('checkbox', { name: 'Онлайн-геолокация' }).check();
  await expect(igor.getByRole('button', { name: 'Начать передачу геопозиции' })).toBeEnabled();
  // Positions are held back only once the start button is enabled. Held earlier, they could keep
  // the button disabled, and the start itself would never be tried.
  const letPositionCome = await holdPosition(igor);
  await igor.getByRole('button', { name: 'Начать передачу геопозиции' }).click();
  await igor.keyboard.press('Escape');
  await expect(dialog).toHaveCount(0);
  // The position arrives after the dialog has closed, which is the moment when a forgotten request
  // could still start a share.
  await letPositionCome();
  await igor.waitForTimeout(1000); // Long enough for a message.
  await expect(card(igor, 'Геолокация онлайн')).toHaveCount(0);
  // Other changes, which do not end in "/messages", are of no interest here.
  expect((await service.changesBy('igor')).filter((change) => change.endsWith('/messages'))).toEqual([]);
});

test('the phone’s background service shares a position, and stops when the user signs out', async ({
  openAs,
  openShellAs,
  service,
}) => {
  const lev = await openAs('olshansky');
  await openChat(lev, 'Павел Громов');
  const { page, shell } = await openWithSecondAccount({ openShellAs, service }, 'pavel', 'gleb');
  await openChat(page, 'Лев Ольшанский');
  await shareForAnHour(page);
  await expect(card(lev, 'Геолокация онлайн')).toContainText('55.75220, 37.61560');
  // Polled, because the phone's record may change a little later than the card.
  await expect.poll(() => shell.phone.liveLocations.size).toBe(1);

  await page.goto('/m');
  await page.getByRole('navigation').getByRole('button', { name: 'Меню' }).click();
  await button(page, 'Настройки').last().click();
  await page.getByRole('button', { name: /^Аккаунт/ }).click();
  await button(page, 'Войти').click();
  const question = page.getByRole('dialog', { name: 'Подтвердите действие' });
  await expect(question).toHaveText(/Сменить аккаунт\? Передача вашей геопозиции завершится\./);
  // Escape declines the change of account, so the share still runs when the real sign-out begins.
  await page.keyboard.press('Escape');
  await expect(question).toHaveCount(0);
  await page.getByRole('button', { name: 'Выйти' }).first().click();
  await page.getByRole('button', { name: 'Выйти' }).last().click();
  await expect(card(lev, 'Передача завершена')).toBeVisible();
  // Read once, without a poll: when the other person sees the end, the phone must already have
  // stopped.
  expect(shell.phone.liveLocations.size).toBe(0);
});

test.describe('when the map service is unavailable', () => {
  // Covers both tests of this group, whose requests for the map widget are aborted or answered
  // with 404.
  test.use({ expectedFault: /map-widget/ });

  test('a place is shown without a map, and a refused position can be requested again', async ({ openAs }) => {
    const page = await openAs('dasha');
    await page.context().route(/map-widget/, (route) => route.abort());
    await openChat(page, 'Семья');
    await openPlaces(page);
    const dialog = page.getByRole('dialog', { name: 'Место' });
    await expect(dialog.getByRole('alert')).toContainText('Не удалось определить местоположение');
    await expect(dialog.getByRole('button', { name: 'Отправить текущую точку' })).toBeDisabled();
    await expect(dialog.getByRole('checkbox')).toHaveCount(0);
    // The permission comes only now, after the dialog has shown its refusal, so the button for a
    // new request has something to mend.
    await stand(page);
    await button(page, 'Обновить местоположение').click();
    await dialog.getByRole('button', { name: /^Отправить текущую точку.*±12 м$/ }).click();
    const link = card(page, 'Геопозиция').getByRole('link', { name: '60.16952, 29.70418' });
    // The link puts longitude first, with %2C for the comma, while its text puts latitude first.
    await expect(link).toHaveAttribute('href', /\/maps\/\?ll=29\.70418%2C60\.16952/);
  });

  test('the page of the app’s own host that says so is not taken for a map', async ({ openAs }) => {
    // Begins on a plain path, so that the route is in place before the app itself loads.
    const page = await openAs('gleb', { path: '/health' });
    // Unlike an aborted request, this one does get an answer, and a frame would load it without an
    // error.
    await page.context().route(/map-widget/, (route) => route.fulfill({ status: 404, body: 'Нет такой страницы' }));
    await page.goto('/m');
    await openChat(page, 'Лев Ольшанский');
    const place = card(page, 'Передача завершена');
    await expect(place.getByRole('link')).toBeVisible();
    await page.waitForTimeout(500); // Long enough for the answer.
    await expect(place.locator('iframe')).toHaveCount(0);
  });
});

test('the map of a place shows its address', async ({ openAs }) => {
  const page = await openAs('gleb');
  // Runs only in documents loaded from now on, hence the reload. The function is sent as text, so
  // it can use nothing declared outside itself.
  await page.addInitScript(standInForMaps);
  await page.reload();
  await openChat(page, 'Лев Ольшанский');
  const place = card(page, 'Передача завершена');
  await button(page, 'Адрес точки').click();
  const address = place.getByRole('region', { name: 'Адрес выбранной точки' });
  await expect(address).toContainText('Озёрная улица, 4');
  await expect(address).toContainText('Почтовый индекс: нет данных');
  await button(page, 'Закрыть адрес').click();
  await button(page, 'Точка на карте').click();
  await expect(address).toContainText('61.029400, 30.118800');
  await expect(place.locator('iframe')).toHaveCount(0);
});

/** Runs in the page. Replaces the parts of the map service's script that a place needs. */
function standInForMaps(): void {
  // Its element is a real button, so the test can press the mark by name and the page's listeners
  // get ordinary DOM events.
  class Placemark {
    readonly element = document.createElement('button');
    readonly geometry = { setCoordinates: () => {} };
    readonly events = {
      add: (event: string, listener: () => void) => this.element.addEventListener(event, listener),
    };
  }
  // Hides the built-in Map inside this function. Marks are put straight into the element that the
  // page hands over.
  class Map {
    readonly geoObjects = {
      add: ({ element }: Placemark) => {
        element.textContent = 'Точка на карте';
        this.surface.append(element);
      },
    };
    constructor(private readonly surface: HTMLElement) {}
    setCenter(): void {}
    destroy(): void {}
  }
  // Gives the same answer for any property. It holds no postal code, which leads to "нет данных"
  // in the address.
  const place = { properties: { get: () => ({ precision: 'near' }) }, getAddressLine: () => 'Озёрная улица, 4' };
  const geocode = async () => ({ geoObjects: { get: () => place } });
  // Calls start in a later task, never before ready has returned, as with a script that is still
  // loading.
  Object.assign(window, { ymaps: { ready: (start: () => void) => setTimeout(start), Map, Placemark, geocode } });
}
