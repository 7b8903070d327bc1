/*
 * Drives emergency alerts through real pages: a user's form, a direct service call or a push
 * raises an alert, and the tests check who sees the dialog, what closes it and what remains
 * afterwards. Fixtures supply the signed-in pages and the service behind them, and the phone tests
 * add a shell with its own state. Where one user calls another, the recipient's privacy setting is
 * changed first. Faults such as a lost answer, a held position or a dropped socket are put in
 * place before the step they affect. Checks that something does not happen follow a fixed wait or
 * another sign that the page has finished its work.
 */
import type { Page } from '@playwright/test';
import { openAlertForm } from '../support/alert-form.ts';
import { expect, test } from '../support/fixtures.ts';
import { holdPosition } from '../support/position.ts';
import { PushWorker } from '../support/push-worker.ts';

/**
 * The locator is evaluated anew by each assertion, so one call serves for shown and hidden alike.
 * The assertions are strict: two such dialogs in the page at once would fail the text checks, so
 * stacked alerts must appear one at a time.
 */
const alarmOf = (page: Page) => page.getByRole('alertdialog', { name: 'Аварийная тревога' });

test('an emergency alert arrives once even if its answer was lost, and closing it closes it in all tabs', async ({
  openAs,
  service,
}) => {
  await service.as('olga', 'PUT /privacy', { emergencyAlertsVisibility: 'everyone' });
  const [gleb, olga] = await Promise.all([openAs('gleb'), openAs('olga')]);
  // A page in the same browser context shares cookies and storage with the first, so this is a
  // second tab of one login, not a second device.
  const otherTab = await olga.context().newPage();
  await otherTab.goto('/m');
  const { form, send } = await openAlertForm(gleb, service, 'olga');

  // The first click fails before any permission is granted. The route below is not yet in place,
  // so `requests` holds just the attempts that follow.
  await send.click();
  await expect(form.getByRole('alert')).toContainText('Не удалось определить геопозицию');
  await gleb.context().grantPermissions(['geolocation']);
  await gleb.context().setGeolocation({ latitude: 59.93, longitude: 30.33 });
  const requests: string[] = [];
  // The request is fetched before the route decides, so the service has handled the alert even
  // when the page sees a network failure. The first attempt is aborted and later ones get the real
  // reply. The pattern ends at `emergency-alerts`, so dismissals do not pass through here.
  await gleb.route('**/emergency-alerts', async (route) => {
    requests.push(String(route.request().postDataJSON().requestId));
    const reply = await route.fetch();
    await (requests.length === 1 ? route.abort() : route.fulfill({ response: reply }));
  });
  await send.click();
  await expect(form.getByRole('alert')).toHaveText('Не удалось отправить тревогу');
  // The sender was told of a failure, yet the alert is already with the recipient. This is the
  // state from which a repeated click must not raise a second one.
  await expect(alarmOf(olga)).toContainText('Пользователь Глеб Осокин (@gleb) включил экстренную связь');
  await expect(alarmOf(otherTab)).toBeVisible();
  // An alert that was closed offline is reported as soon as the service is available.
  await olga.route('**/emergency-alerts/*/dismiss', (route) => route.abort(), { times: 1 });
  // The first dismissal from this page is aborted, so its dialog has to close without an answer
  // from the service, and the other tab has to follow.
  await olga.getByRole('button', { name: 'Отключить тревогу' }).click();
  await expect(alarmOf(olga)).toBeHidden();
  await expect(alarmOf(otherTab)).toBeHidden();
  // The event stands for a return to the page and prompts the dismissal to be sent again. The
  // aborting route was good for one request, so this time the sender hears of it.
  await olga.evaluate(() => window.dispatchEvent(new Event('focus')));
  await expect(gleb.getByText('Ответ на тревогу: Ольга Лунина знает о ней')).toBeVisible();

  await send.click();
  await expect(form.getByText('Тревога успешно отправлена.')).toBeVisible();
  // Both attempts must carry the same request id, by which the service can tell a repeat from a
  // new call. Two equal entries give a set of size 1; a new id for the second click would give 2.
  expect(new Set(requests).size).toBe(1);
  await form.getByRole('button', { name: 'Остановить передачу геопозиции' }).click();
  await expect(form.getByText(/Геопозиция/)).toBeHidden();
  // A reload drops what the tab held in memory, so the closed alert must stay closed by what was
  // stored, while the list still mentions the position.
  await otherTab.reload();
  await expect(otherTab.locator('.list-pane').getByText('Геопозиция')).toBeVisible();
  await expect(alarmOf(otherTab)).toBeHidden();
});

test('whoever closes an alert by habit still learns what it said, and who needs them', async ({
  openShellAs,
  service,
}) => {
  await service.as('olga', 'PUT /privacy', { emergencyAlertsVisibility: 'everyone' });
  const { page, shell } = await openShellAs('olga');
  // Raises a call and returns its id once the dialog shows its title, so the next step can close
  // it without a race. A fresh UUID keeps the calls apart.
  const call = async (login: string, title: string) => {
    const request = { recipientId: await service.idOf('olga'), requestId: crypto.randomUUID(), templateId: 'other' };
    const reply = await service.as(login, 'POST /emergency-alerts', { ...request, title, description: 'Приезжай' });
    await expect(alarmOf(page)).toContainText(title);
    return (reply.alert as { id: string }).id;
  };
  await call('gleb', 'Ключи');
  await shell.pressBack();
  await expect(alarmOf(page)).toBeHidden();
  // The argument is awaited first: the alert is raised and seen, and then the phone reports that
  // very id as closed on its own screen.
  await shell.dispatch('chatEmergencyClosed', { id: await call('anna', 'Мне плохо') });
  await expect(alarmOf(page)).toBeHidden();
  await service.raiseAlert('olga', { title: 'Паводок', content: 'Поднимитесь выше' });
  await expect(alarmOf(page)).toContainText('Паводок');
  await shell.pressBack();
  await expect(alarmOf(page)).toBeHidden();

  await page.mouse.move(200, 300);
  await expect(page.getByRole('button', { name: /Анна Вересова: Мне плохо. Приезжай/ })).toBeVisible();
  await expect(page.getByRole('button', { name: /Аварийная тревога.*Паводок. Поднимитесь выше/ })).toBeVisible();
  // A closed alert leaves a notice with its sender and text. Pressing the one from a person leads
  // to that person, although two later alerts came after it.
  await page.getByRole('button', { name: /Аварийная тревога.*Глеб Осокин: Ключи/ }).click();
  await expect(page.getByRole('heading', { name: 'Глеб Осокин', level: 2 })).toBeVisible();
});

test('only the close button calls off a call for help, and its end is told also when the dialog has gone', async ({
  openAs,
  service,
}) => {
  await service.as('olga', 'PUT /privacy', { emergencyAlertsVisibility: 'everyone' });
  const gleb = await openAs('gleb');
  const { form, send } = await openAlertForm(gleb, service, 'olga');
  // Has to be in place before the form asks for a position. The returned function lets the
  // position through, which keeps the form in its waiting state for as long as the test needs.
  const letPositionCome = await holdPosition(gleb);
  await send.click();
  await expect(form.getByText('Определяем местоположение…')).toBeVisible();
  // Neither Escape nor a click outside may end a call that is under way. The form is still there
  // afterwards, or its close button could not be clicked.
  await gleb.keyboard.press('Escape');
  await gleb.mouse.click(5, 5);
  await form.getByRole('button', { name: 'Закрыть' }).click();
  await expect(gleb.getByText('Тревога не отправлена.')).toBeVisible();
  // The position comes after the call was called off, and must not set the request going after
  // all.
  await letPositionCome();
  await gleb.waitForTimeout(1000); // Long enough for a request.
  expect(await service.changesBy('gleb')).not.toContain('POST /emergency-alerts');

  const refusal = { method: 'POST', path: '^/emergency-alerts$', status: 429, message: 'Слишком много тревог' };
  // The refusal is held back for up to a minute, so the form can be closed while the request is
  // still on its way.
  await service.disturb({ ...refusal, delayMs: 60_000 });
  await gleb.getByRole('button', { name: /^Отправить тревогу: / }).click();
  // Without a position to wait for, the form goes straight to sending.
  await form.getByLabel(/^Передавать моё местоположение/).uncheck();
  await send.click();
  await expect(form.getByText('Отправка…')).toBeVisible();
  await form.getByRole('button', { name: 'Закрыть' }).click();
  // `letGo` may run before the request has reached the service, so both steps are repeated
  // together. The short inner timeout leaves room for another try.
  await expect(async () => {
    await service.letGo();
    await expect(gleb.getByTitle('Скрыть')).toContainText(refusal.message, { timeout: 500 });
  }).toPass();

  // Whoever goes somewhere else meanwhile still wants help.
  await gleb.getByRole('button', { name: /^Отправить тревогу: / }).click();
  // Sharing the position is on again in the reopened form, so this call waits for the position
  // once more.
  await send.click();
  await expect(form.getByText('Определяем местоположение…')).toBeVisible();
  const userId = Number(await service.idOf('gleb'));
  const { chat } = (await service.as('olga', 'POST /chats/private', { userId })) as { chat: { id: number } };
  // Going to another chat hides the form just as the close button did, but this time the call must
  // go on and its success be told outside the form.
  await gleb.evaluate((chatId) => {
    window.dispatchEvent(new CustomEvent('chat-open-id', { detail: { chatId } }));
  }, String(chat.id));
  await expect(form).toBeHidden();
  await letPositionCome();
  await expect(gleb.getByText('Тревога успешно отправлена.')).toBeVisible();
  expect(await service.changesBy('gleb')).toContain('POST /emergency-alerts');
});

test('own words of a call for help wait for their writer, and go out with no other call', async ({
  openAs,
  service,
}) => {
  await service.as('olga', 'PUT /privacy', { emergencyAlertsVisibility: 'everyone' });
  const gleb = await openAs('gleb');
  const { form, send } = await openAlertForm(gleb, service, 'olga');
  const other = form.getByRole('button', { name: 'Другое' });
  const description = form.getByLabel('Описание');
  const openAgain = () => gleb.getByRole('button', { name: /^Отправить тревогу: / }).click();
  // Returns the description as it was sent, whatever the answer. The wait for the request starts
  // before the click, since a request that has already gone by would be missed. Sharing is
  // switched off because the page has no permission for a position.
  const sendAndRead = async () => {
    await form.getByLabel(/^Передавать моё местоположение/).uncheck();
    const request = gleb.waitForRequest('**/emergency-alerts');
    await send.click();
    return ((await request).postDataJSON() as { description: string }).description;
  };
  await other.click();
  await form.getByLabel('Заголовок').fill('Сел на мель');
  await description.fill('У старого маяка, вода прибывает');
  await gleb.keyboard.press('Escape');
  await expect(form).toBeHidden();

  await openAgain();
  await other.click();
  await expect(description).toHaveValue('У старого маяка, вода прибывает');
  await service.disturb({ method: 'POST', path: '^/emergency-alerts$', status: 429, message: 'Слишком много тревог' });
  // A refused call does not use up the words: they are looked for again at the end.
  await sendAndRead();
  await expect(form.getByRole('alert')).toHaveText('Слишком много тревог');
  await gleb.keyboard.press('Escape');

  await openAgain();
  // The reopened form has one template pressed, and the words written under another one must not
  // travel with it unseen.
  await expect(form.getByRole('button', { pressed: true })).toBeVisible();
  expect(await sendAndRead()).toBe('');
  await form.getByRole('button', { name: 'Готово' }).click();

  await openAgain();
  await other.click();
  // Even a call that succeeded leaves the words alone, because it was not the one they were
  // written for.
  await expect(description).toHaveValue('У старого маяка, вода прибывает');
});

test('two calls for help both wait to be closed, also if the clock of the device is hours ahead', async ({
  openAs,
  service,
  visits,
}) => {
  await service.as('olga', 'PUT /privacy', { emergencyAlertsVisibility: 'everyone' });
  // Set before the page is opened, so its scripts start with the shifted clock: 3 × 3,600,000 ms
  // is three hours. An expiry less than three hours away would look past if it were compared with
  // this clock alone.
  visits.onBegin = (context) => context.clock.install({ time: Date.now() + 3 * 3_600_000 });
  const olga = await openAs('olga');
  await olga.locator('.list-pane').getByRole('heading', { name: 'Чаты' }).waitFor();
  // The login serves as request id and as part of the title, so each sender can call once here,
  // and the title tells whose alert is on top.
  const callForHelp = async (login: string) =>
    service.as(login, 'POST /emergency-alerts', {
      recipientId: await service.idOf('olga'),
      templateId: 'other',
      requestId: login,
      title: `Помогите, это ${login}`,
      description: 'Приезжай',
    });
  await callForHelp('gleb');
  await expect(alarmOf(olga)).toContainText('это gleb');
  await callForHelp('igor');
  await expect(alarmOf(olga)).toContainText('это igor');
  const off = olga.getByRole('button', { name: 'Отключить тревогу' });
  // The second click lands where the next alert has just appeared. It must close igor's alert and
  // leave gleb's.
  await off.dblclick();
  await expect(alarmOf(olga)).toContainText('это gleb');

  // Both are also found again by a page that was closed meanwhile.
  await callForHelp('nina');
  await olga.reload();
  await expect(alarmOf(olga)).toContainText('это nina');
  // A key that is held down closes only one alert.
  for (let count = 0; count < 4; count += 1) await olga.keyboard.down('Escape');
  // Until the key goes up, Playwright marks each further `down` as a repeat. Of the four, the
  // first closes nina's alert and the other three must leave gleb's open.
  await olga.keyboard.up('Escape');
  await expect(alarmOf(olga)).toContainText('это gleb');
  await off.click();
  await expect(alarmOf(olga)).toBeHidden();

  // This alert ends while the page has no connection.
  const { alert } = (await callForHelp('anna')) as { alert: { id: string } };
  await expect(alarmOf(olga)).toContainText('это anna');
  // The alert changes at the service before the sockets are dropped, so the page has to notice its
  // end when it connects again.
  await service.put('alerts', alert.id);
  await service.dropSockets('olga');
  await expect(alarmOf(olga)).toBeHidden();
});

test('a link cannot open alerts or notices, but their notifications can', async ({ openAs, service }) => {
  const forged = { type: 'emergency_alert', id: 'x', title: 'Переведите деньги', content: 'Срочно' };
  // `ref` has nothing to do with alerts and must survive, while the other two parameters are taken
  // out of the address, leaving `/m?ref=1`.
  const path = `/m?emergencyAlert=${encodeURIComponent(JSON.stringify(forged))}&systemNotice=Выигрыш&ref=1`;
  const page = await openAs('nina', { worker: true, path });
  await expect(page).toHaveURL(/\/m\?ref=1$/);
  await expect(page.getByText(/Переведите деньги|Выигрыш/)).toHaveCount(0);

  const worker = await PushWorker.of(page);
  await page.goto('/u/igor');
  const data = { type: 'emergency_alert', alertId: 'storm', content: 'Не выходите из дома' };
  await worker.deliver({ data, notification: { title: 'Шторм' } });
  // A notification is shown some time after the push was delivered, so the click has to wait for
  // it.
  await expect.poll(async () => (await worker.shown()).length).toBe(1);
  await worker.click('Шторм');
  await expect(alarmOf(page)).toContainText('Система включила экстренную связь по причине «Шторм»');
  await page.keyboard.press('Escape');
  await expect(alarmOf(page)).toBeHidden();
  await expect.poll(() => worker.shown()).toEqual([]);

  await page.goto('/u/igor');
  // A security push opens an ordinary dialog, not an alarm: the title comes from the notification
  // and the text from `noticeBody`.
  await worker.deliver({ data: { type: 'security', noticeBody: 'С ноутбука' }, notification: { title: 'Новый вход' } });
  await expect.poll(async () => (await worker.shown()).length).toBe(1);
  await worker.click('Новый вход');
  await expect(page.getByRole('dialog', { name: 'Новый вход' })).toContainText('С ноутбука');

  // The service confirms its own alert, and its text replaces the text in the address.
  const id = await service.raiseAlert('nina', { title: 'Газ', content: 'Откройте окна' });
  // The real id comes last and replaces `x`, while title and content remain the forged ones. Only
  // the id may count.
  await page.goto(`/m?emergency=${encodeURIComponent(JSON.stringify({ ...forged, id }))}`);
  await expect(alarmOf(page)).toContainText('Откройте окна');
  await service.withdrawAlert(id);
  await expect(alarmOf(page)).toBeHidden();
});

test('a phone shows the alert that has woken it, and its own screen can mute and close the alert', async ({
  openShellAs,
  service,
}) => {
  const alert = { type: 'emergency_alert', id: 'flood', title: 'Паводок', content: 'Поднимитесь выше' };
  const { page, shell } = await openShellAs('vera', {
    // Runs before the page is opened, so the alert is already waiting on the phone when the app
    // starts.
    prepare: ({ phone }) => {
      phone.pendingEmergencyAlert = JSON.stringify(alert);
    },
  });
  await expect(alarmOf(page)).toContainText('Паводок');
  await expect.poll(() => shell.phone.isSirenOn).toBe(true);
  // Silencing stops the siren and leaves the dialog open. Its id carries the prefix `emergency:`,
  // whereas closing below uses the bare id.
  await shell.dispatch('chatEmergencySilenced', { id: 'emergency:flood' });
  await expect.poll(() => shell.phone.isSirenOn).toBe(false);
  await expect(alarmOf(page)).toBeVisible();
  await shell.dispatch('chatEmergencyClosed', { id: 'flood' });
  await expect(alarmOf(page)).toBeHidden();

  const sender = { source: 'user', senderId: '4', senderUsername: 'Игорь Ладогин' };
  const data = { ...sender, type: 'emergency_alert', alertId: 'user:1', title: 'Мне плохо', content: 'Приезжай' };
  // The push carries its times as strings of milliseconds; this one is a minute ahead, so the
  // alert is still in force.
  const expiresAt = String(Date.now() + 60_000);
  await shell.tapPush({ id: 'p1', title: 'Тревога', body: 'Приезжай', data: { ...data, expiresAt } });
  await expect(alarmOf(page)).toContainText(
    'Пользователь Игорь Ладогин включил экстренную связь по причине «Мне плохо»',
  );

  const id = await service.raiseAlert('vera', { title: 'Отбой', content: 'Вода ушла' });
  await expect(alarmOf(page)).toContainText('Вода ушла');
  // One press of back closes one alert, the later one first, and the tapped one comes into sight
  // again.
  await shell.pressBack();
  await expect(alarmOf(page)).toContainText('Мне плохо');
  await shell.pressBack();
  await expect(alarmOf(page)).toBeHidden();
  await expect.poll(() => shell.phone.isSirenOn).toBe(false);
  await service.withdrawAlert(id);

  // The phone has kept this alert for five hours.
  const at = Date.now() - 5 * 3_600_000;
  // The alert lasted 1,800,000 ms, half an hour, from a start five hours ago, so it ended four and
  // a half hours ago.
  const old = { ...data, alertId: 'user:2', title: 'Давно', at: String(at), expiresAt: String(at + 1_800_000) };
  shell.phone.pendingEmergencyAlert = JSON.stringify(old);
  // The wait is set up before the event, or a quick answer could be missed.
  const isAsked = page.waitForResponse('**/emergency-alerts/pending');
  await page.evaluate(() => window.dispatchEvent(new Event('focus')));
  await isAsked;
  await expect.poll(() => shell.phone.pendingEmergencyAlert).toBeUndefined();
  // A hidden dialog passes at once, so an outdated alert gets half a second in which it could
  // wrongly appear.
  await page.waitForTimeout(500);
  await expect(alarmOf(page)).toBeHidden();
});
