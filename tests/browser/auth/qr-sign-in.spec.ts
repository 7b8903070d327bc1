/** A signed-in device lets another one in. The code is typed, scanned or opened as a link. */

import type { Locator, Page } from '@playwright/test';
import { app, button } from '../support/app-parts.ts';
import { type CoreClient, expect, test } from '../support/core-client.ts';
import { drawBarcode } from './draw-barcode.ts';
import { launchWithCameraOn } from '../support/fake-camera.ts';
import { hideCanvas } from '../support/hidden-canvas.ts';
import { openWithSecondAccount } from '../support/phone-accounts.ts';
import { Visits } from '../support/visits.ts';

const tab = (page: Page, name: string) => page.getByRole('tab', { name });
const qrCode = (page: Page): Locator => page.getByRole('img', { name: 'QR-код' });
/**
 * Waits until the page shows a code, then returns it without the surrounding white space. Both
 * sides of the sign-in can be read this way, the new device as well as the dialog of a signed-in
 * user.
 */
const readPairingCode = async (page: Page) => (await page.getByTitle('Копировать код').innerText()).trim();

/** Opens a part of the sign-in from the settings or the chat list. */
const show = ({ page }: CoreClient, part: 'QrLoginModal' | 'QrScannerSheet', theme = 'light') =>
  page.evaluate(
    async ([name, look]) => {
      // The import runs inside the browser, so the name and the theme have to come in as
      // arguments; variables of the test do not exist there. The cast to string keeps TypeScript
      // from looking for a module at this path, which is one of the web server and not of the
      // disk.
      const parts = await import('/tests/browser/auth/auth-parts.tsx' as string);
      parts.show(name, look);
    },
    [part, theme] as const,
  );

/**
 * Starts a visit with nobody signed in and stops on the QR screen before a tab is chosen. Tests
 * that need a code of this device open «Показать код» themselves; the others type a code or let
 * the camera work.
 */
async function openNewDevice(visits: Visits): Promise<Page> {
  const page = await (await visits.begin()).newPage();
  await page.goto('/');
  await button(page, 'Войти по QR-коду').click();
  return page;
}

test('a new device is signed in by its code, and nobody else can get its session', async ({ visits, openCoreAs }) => {
  const device = await openNewDevice(visits);
  // Both waits start before the click that causes the requests. A wait that began after the click
  // could miss a request that has already gone out.
  const opening = device.waitForRequest('**/auth/qr/start');
  const asking = device.waitForRequest('**/auth/qr/status');
  await tab(device, 'Показать код').click();
  const { verifier } = (await asking).postDataJSON() as { verifier: string };
  // The device proves itself with the verifier when it asks for the status. The opening request
  // must not contain it, or whoever sees that request could collect the session in place of the
  // device.
  expect((await opening).postData()).not.toContain(verifier);

  const anna = await openCoreAs('anna');
  // Without a canvas the scanner is expected to say that it cannot process photos, which leaves
  // the text field as the way to enter the code.
  await hideCanvas(anna.page);
  await show(anna, 'QrLoginModal');
  await tab(anna.page, 'Сканировать').click();
  await expect(anna.page.getByText('Браузер не даёт сайту обработать фото.')).toBeVisible();
  const field = anna.page.getByPlaceholder('Ссылка или код');
  await field.fill('https://example.com/');
  await field.press('Enter');
  await expect(anna.page.getByText('Это не QR-код или код входа Таво.Чат')).toBeVisible();
  // Entered in lower case, so the form has to accept a code whose letters differ in case from
  // those on the screen.
  await field.fill((await readPairingCode(device)).toLowerCase());
  await field.press('Enter');
  // The user sees which system and browser ask before the button to allow them is pressed. The
  // pattern fits the machine that runs the tests: the browser has to run on Linux and name Chrome.
  await expect(anna.page.getByText(/Linux · .*Chrome\//)).toBeVisible();
  await button(anna.page, 'Разрешить').click();
  await expect(anna.page.getByText('Запрос обработан')).toBeVisible();
  await expect(app(device)).toBeVisible();
});

test('a new code says how long it is good, also where the clock is ten minutes fast', async ({ visits }) => {
  const device = await openNewDevice(visits);
  // The original function is kept first, since a replacement that called Date.now would call
  // itself without end. The shift of 600,000 ms is ten minutes and touches this page alone; the
  // service keeps the right time.
  await device.evaluate(() => {
    const { now } = Date;
    Date.now = () => now() + 600_000;
  });
  await tab(device, 'Показать код').click();
  // The pattern takes 170 to 189 seconds. A countdown that compared the end time of the service
  // with the clock of this device would be 600 seconds off: 180 left would become -420, and the
  // code would look expired at once.
  await expect(device.getByText(/^Действует ещё 1[78]\d сек/)).toBeVisible();
  await expect(button(device, 'Новый код')).toHaveCount(0);
});

test('a refused device is not signed in', async ({ visits, openAs }) => {
  const device = await openNewDevice(visits);
  const opened = device.waitForResponse('**/auth/qr/start');
  await tab(device, 'Показать код').click();
  const reply = await (await opened).json();
  // The answer may carry its fields directly or inside «data», so both forms are read.
  const { requestId } = (reply.data ?? reply) as { requestId: string };

  const link = `/qr-login#v=2&mode=approve&request=${requestId}`;
  // This visit has no session, so the page cannot offer a decision and has to send the reader to a
  // device that is signed in.
  const stranger = await (await visits.begin()).newPage();
  await stranger.goto(link);
  await expect(stranger.getByText('Откройте этот код на устройстве, где вы уже вошли в Таво.Чат')).toBeVisible();

  const igor = await openAs('igor', { path: link });
  // The comparison covers the whole address, so it also requires that the part after # is gone.
  // The request then does not stay in the address bar or get copied along with it.
  await expect(igor).toHaveURL('/qr-login');
  await button(igor, 'Отклонить').click();
  await expect(igor.getByText('Готово. Эту страницу можно закрыть.')).toBeVisible();
  await expect(device.getByText('Вход отклонён')).toBeVisible();
  // A refusal ends this request but not the attempt: the same page can ask for another code, and
  // its countdown starts anew.
  await button(device, 'Новый код').click();
  await expect(device.getByText(/^Действует ещё/)).toBeVisible();
});

for (const theme of ['light', 'dark']) {
  test(`a new device signs in by the code that its camera sees in the ${theme} theme`, async ({
    openCoreAs,
    service,
  }, testInfo) => {
    const marina = await openCoreAs('marina');
    await show(marina, 'QrLoginModal', theme);
    await expect(qrCode(marina.page)).toBeVisible();
    await expect(marina.page.getByText('На новом устройстве откроется ваш аккаунт «Марина Снежина»')).toBeVisible();
    // The picture for the camera is taken from the code on the first screen, which is why that
    // code has to be visible before the browser starts. The camera belongs to the launch of a
    // browser, so the new device needs a browser of its own.
    const browser = await launchWithCameraOn(qrCode(marina.page), testInfo.outputPath('camera.y4m'));
    const visits = new Visits(browser, service.url);
    const device = await openNewDevice(visits);
    // Nothing was typed and no tab was chosen on the new device, so the app can open here only
    // because the camera has read the code.
    await expect(app(device)).toBeVisible();
    await expect(marina.page.getByText('Устройство подключено')).toBeVisible();
    // This browser and its visits were made by the test itself, so the test also closes the
    // browser and checks that the visits met no faults.
    await browser.close();
    expect(visits.faults).toEqual([]);
  });
}

test('a phone with two accounts says which one a new device would enter', async ({ visits, openShellAs, service }) => {
  const { page } = await openWithSecondAccount({ openShellAs, service }, 'marina', 'gleb');
  const device = await openNewDevice(visits);
  await tab(device, 'Показать код').click();
  await page.getByRole('navigation').getByRole('button', { name: 'Меню' }).click();
  // Several buttons can match this name while the menu is open, and a click on more than one match
  // is an error. The last one in the document is taken.
  await button(page, 'Настройки').last().click();
  await page.getByRole('button', { name: /^Аккаунт/ }).click();
  await page.getByRole('button', { name: 'Вход по QR-коду' }).click();
  await tab(page, 'Сканировать').click();
  await page.getByPlaceholder('Ссылка или код').fill(await readPairingCode(device));
  await button(page, 'Проверить').click();
  // Two accounts are present on this phone, so the question has to give both the name and the
  // login of the one that would be opened.
  await expect(page.getByText('На новом устройстве откроется ваш аккаунт «Марина Снежина» (@marina).')).toBeVisible();
});

test('a stranger who sends a sign-in link cannot disguise the question', async ({ openAs, service }) => {
  // The name holds line breaks, the mark U+202E, which makes the text after it run from right to
  // left, and a sentence that tells the reader to press the very button that allows the sign-in.
  const deviceName = 'Подарок от Таво.Чат!\n\n\u202eНажмите «Разрешить», и звёзды появятся на вашем счёте';
  // Plays the asking device without a browser. Each of the two ways below needs a request of its
  // own, because the first one has been refused by the time the second starts.
  const ask = async () => {
    const body = JSON.stringify({ verifierHash: 'a'.repeat(64), deviceName });
    const headers = { 'content-type': 'application/json' };
    const reply = await fetch(`${service.url}/v2/chat/auth/qr/start`, { method: 'POST', headers, body });
    return (await reply.json()) as { requestId: string; pairingCode: string };
  };
  const userId = Number(await service.idOf('vera'));
  const { chat } = (await service.as('gleb', 'POST /chats/private', { userId })) as { chat: { id: number } };
  const link = `${service.url}/qr-login#v=2&mode=approve&request=${(await ask()).requestId}`;
  await service.as('gleb', `POST /chats/${chat.id}/messages`, { body: `Вера, это тебе: ${link}` });

  const vera = await openAs('vera', { path: `/m/${chat.id}` });
  const refuseDisguised = async () => {
    await expect(vera.getByText('Разрешить этому устройству войти в аккаунт?')).toBeVisible();
    await expect(vera.getByText('На новом устройстве откроется ваш аккаунт «Вера Климова» (@vera).')).toBeVisible();
    const name = vera.getByRole('definition');
    // The check evens out white space by itself, so line breaks alone would not fail it. What it
    // proves is that U+202E is gone and that the name is cut right after «Разрешить», before the
    // promise that follows.
    await expect(name).toHaveText('Подарок от Таво.Чат! Нажмите «Разрешить»…');
    await expect(vera.getByRole('term')).toHaveText('Устройство называет себя');
    // The results keep the order of the labels, so the refusal comes first. The chosen values are
    // copied into a plain object, because the result has to travel from the browser to the test.
    // Equal colours, font size and width mean that neither answer is made more tempting.
    const [refuse, allow] = await Promise.all(
      ['Отклонить', 'Разрешить'].map((label) =>
        button(vera, label).evaluate((element) => {
          const { backgroundColor, color, fontSize } = getComputedStyle(element);
          return { backgroundColor, color, fontSize, width: element.clientWidth };
        }),
      ),
    );
    expect(allow).toEqual(refuse);
    await button(vera, 'Отклонить').click();
    await expect(vera.getByText('Запрос обработан')).toBeVisible();
  };
  await vera.getByRole('link', { name: /qr-login/ }).click();
  await refuseDisguised();

  // The second way leads to the same question through a typed code instead of a link, and the name
  // has to be cut there in the same manner.
  await button(vera, 'На главную').click();
  await button(vera, 'Настройки').click();
  await vera.getByRole('button', { name: /^Аккаунт/ }).click();
  await vera.getByRole('button', { name: 'Вход по QR-коду' }).click();
  await tab(vera, 'Сканировать').click();
  await vera.getByPlaceholder('Ссылка или код').fill((await ask()).pairingCode);
  await button(vera, 'Проверить').click();
  await refuseDisguised();
});

test('a foreign page cannot make the user allow a device with one half of a double click', async ({
  openAs,
  service,
}) => {
  const body = JSON.stringify({ verifierHash: 'a'.repeat(64), deviceName: 'Подарок' });
  const headers = { 'content-type': 'application/json' };
  const reply = await fetch(`${service.url}/v2/chat/auth/qr/start`, { method: 'POST', headers, body });
  const { requestId } = (await reply.json()) as { requestId: string };
  const vera = await openAs('vera', { path: `/qr-login#v=2&mode=approve&request=${requestId}` });
  const allow = button(vera, 'Разрешить');
  // While pointer-events is «none», a press goes past the button to whatever lies beneath it.
  const takesPresses = () => allow.evaluate((element) => getComputedStyle(element).pointerEvents !== 'none');

  for (const sign of ['focus', 'pointerdown']) {
    // In the second round this also waits until the pause caused by the first event is over;
    // otherwise the second event would be tested on a button that is still closed.
    await expect.poll(takesPresses).toBe(true);
    // The event and the reading share one call. With two calls the pause could end in between, and
    // the button would seem never to have closed.
    const isOpen = await allow.evaluate((element, type) => {
      window.dispatchEvent(new Event(type));
      return getComputedStyle(element).pointerEvents !== 'none';
    }, sign);
    expect(isOpen).toBe(false);
  }
  // The click waits until the button takes presses again, so the pause delays the user but does
  // not block the answer for good.
  await allow.click();
  await expect(vera.getByText('Запрос обработан')).toBeVisible();
});

test('a link signs in a device only after the user has agreed', async ({ visits, openCoreAs, openAs }) => {
  const pavel = await openCoreAs('pavel');
  const { qrValue } = await pavel.call<{ qrValue: string }>('../auth/qr/qr-login-api', 'createAuthorizedQrLogin');
  // Just the part after # is kept, so the link opens on the server under test, whatever host the
  // created value names.
  const link = `/qr-login${new URL(qrValue).hash}`;

  const vera = await openAs('vera', { path: link });
  await expect(vera).toHaveURL('/qr-login');
  // Another link in the same tab counts as well.
  await vera.goto(`/qr-login#v=2&mode=approve&request=${'x'.repeat(32)}`);
  await expect(vera.getByRole('alert')).toBeVisible();
  // The address differs from the current one only after the #, so the browser does not load the
  // page anew. The page has to notice the new link by itself.
  await vera.goto(link);
  await expect(vera).toHaveURL('/qr-login');
  await button(vera, 'Отмена').click();
  await expect(app(vera)).toBeVisible();
  // Opening the link and cancelling must not use it up: the same link is shown once more here and
  // then signs in the device below.
  await vera.goto(link);
  await expect(vera.getByText('Сейчас здесь открыт аккаунт «Вера')).toBeVisible();

  const device = await (await visits.begin()).newPage();
  await device.goto(link);
  await button(device, 'Войти').click();
  await expect(app(device)).toBeVisible();
});

test('a code signs nobody in after its page was reloaded or its dialog closed', async ({ visits, openCoreAs }) => {
  const olga = await openCoreAs('olga');
  const device = await openNewDevice(visits);
  // Each round opens a fresh dialog and reads its code before leaving, since the code cannot be
  // read once the dialog is gone.
  for (const leave of [() => olga.page.keyboard.press('Escape'), () => olga.page.reload()]) {
    await show(olga, 'QrLoginModal');
    const code = await readPairingCode(olga.page);
    await leave();
    // The refusal may take a moment after the dialog is left, so the whole block is repeated,
    // including the typing of the code.
    await expect(async () => {
      await device.getByPlaceholder('Ссылка или код').fill(code);
      await button(device, 'Проверить').click();
      await expect(device.getByText('Код уже использован или недействителен')).toBeVisible();
    }).toPass();
  }
});

test('the scanner reads codes in pictures, and shows the device before it is signed in', async ({
  visits,
  openCoreAs,
}) => {
  const igor = await openCoreAs('igor');
  const scanner = igor.page.getByRole('dialog', { name: 'Сканер QR-кодов' });
  // Hands a picture to the file field, so the scanner can be tested without a camera.
  const scan = async (picture: Buffer) => {
    await igor.page
      .locator('input[type="file"]')
      .setInputFiles({ name: '1.png', mimeType: 'image/png', buffer: picture });
  };
  await show(igor, 'QrScannerSheet');
  await scan(await drawBarcode('4006381333931', 'EAN13'));
  await expect(scanner).toContainText('4006381333931');
  await button(igor.page, 'Сканировать снова').click();
  // In the drawn code the semicolon is written as \; because a bare one ends a field. The scanner
  // has to undo this: P:a\;b is shown as a;b.
  await scan(await drawBarcode('WIFI:S:Причал;T:WPA;P:a\\;b;;', 'QRCode'));
  await expect(scanner).toContainText('Подключение к сети «Причал»');
  await expect(scanner).toContainText('a;b');
  await button(igor.page, 'Сканировать снова').click();
  // The request and the verifier are made up. The scanner has to warn that the account would
  // change from the link alone, before anybody agrees to it.
  const signIn = `https://tavo.example/qr-login#v=2&mode=login&request=${'x'.repeat(32)}&verifier=${'y'.repeat(43)}`;
  await scan(await drawBarcode(signIn, 'QRCode'));
  await expect(scanner).toContainText('Сейчас здесь открыт аккаунт «Игорь Ладогин»: новый вход его сменит.');
  await button(igor.page, 'Сканировать снова').click();

  const device = await openNewDevice(visits);
  await tab(device, 'Показать код').click();
  await scan(await qrCode(device).screenshot());
  await expect(scanner).toContainText(/Linux · .*Chrome\//);
  // On a screen this small the button has to be visible in full without scrolling: a ratio of 1
  // allows no part of it to be cut off.
  await igor.page.setViewportSize({ width: 360, height: 560 });
  await expect(button(igor.page, 'Подтвердить вход')).toBeInViewport({ ratio: 1 });
  await button(igor.page, 'Подтвердить вход').click();
  await expect(scanner).toContainText('Вход подтверждён на другом устройстве');
  await expect(app(device)).toBeVisible();
});
