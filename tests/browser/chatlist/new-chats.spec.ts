/** Two people create chats, and join each other's chats by links. */

import type { Page } from '@playwright/test';
import { button, row } from '../support/app-parts.ts';
import { expect, test } from '../support/fixtures.ts';

/**
 * A locator is looked up again at each use, so one call serves whichever dialog is open at that
 * moment. Two open dialogs would make an action on it fail, because Playwright acts on a single
 * match only.
 */
const dialog = (page: Page) => page.getByRole('dialog');
const card = (page: Page) => page.getByRole('main');

/**
 * The patterns passed as `choice` start with `^`, so a button that merely contains the same words
 * further on does not match.
 */
async function begin(page: Page, choice: RegExp) {
  await button(page, 'Новое сообщение').click();
  await button(page, choice).click();
}

/** Searches a person in a field of the dialog and picks the result. */
async function pick(page: Page, field: string, query: string, name: RegExp) {
  // `fill` replaces what the field held, so several picks in a row do not join their queries. The
  // click waits until the result appears, which is why no separate wait for the search is needed.
  // A pattern must match one button only: `^` keeps `Убрать: Игорь Ладогин` of an already chosen
  // member out.
  await dialog(page).getByPlaceholder(field).fill(query);
  await dialog(page).getByRole('button', { name }).click();
}

test('all members see a new group, and a taken login is explained', async ({ openAs, service }) => {
  // Marina refuses invitations before the group exists. The last expectation depends on it: the
  // group is created all the same, and she is named as the one who could not be added.
  await service.as('marina', 'PUT /privacy', { invite: 'nobody' });
  const [lev, anna] = [await openAs('olshansky'), await openAs('anna')];
  await begin(lev, /^Новая группа/);
  await button(lev, 'Создать группу').click();
  await expect(dialog(lev).getByRole('alert')).toHaveText('Введите название группы');

  await lev.getByPlaceholder('Название группы').fill('Поход на Вуоксу');
  await expect(dialog(lev).getByRole('alert')).toHaveCount(0);
  // This rule is checked while typing, without pressing the create button: Cyrillic letters bring
  // the alert at once.
  await lev.getByPlaceholder(/^Login/).fill('вуокса');
  await expect(dialog(lev).getByRole('alert')).toHaveText('Login: только a-z, 0-9, _ и .');
  await lev.getByPlaceholder(/^Login/).fill('@Gorod_U_Reki!');
  await expect(lev.getByPlaceholder(/^Login/)).toHaveValue('gorod_u_reki');
  await expect(dialog(lev)).toContainText('группу сможет найти и прочитать любой');
  await pick(lev, 'Добавить участников', 'анна вер', /^Анна Вересова/);
  await pick(lev, 'Добавить участников', 'игорь', /^Игорь Ладогин/);
  await pick(lev, 'Добавить участников', 'марина', /^Марина/);
  // Igor is taken out again before the first attempt, so Anna and Marina remain chosen.
  await button(lev, 'Убрать: Игорь Ладогин').click();
  await button(lev, 'Создать группу').click();
  // A taken login shows only after the press. The pattern is anchored at both ends, so the alert
  // may hold nothing but the heading and the reason, with any white space between them. The dialog
  // stays open with its members, and the next attempts change the login alone.
  await expect(dialog(lev).getByRole('alert')).toHaveText(/^Не удалось создать группу\s*Этот логин уже занят$/);
  // `1990` passes the check of characters, as digits are allowed, and is refused only when the
  // group is to be created.
  await lev.getByPlaceholder(/^Login/).fill('1990');
  await button(lev, 'Создать группу').click();
  await expect(dialog(lev).getByRole('alert')).toContainText('Логин не может состоять из одних цифр');

  // Without a login the group is no longer public, so the notice that anybody can read it has to
  // go, and creation succeeds.
  await lev.getByPlaceholder(/^Login/).fill('');
  await expect(dialog(lev)).not.toContainText('прочитать любой');
  await button(lev, 'Создать группу').click();
  await expect(dialog(lev)).toHaveCount(0);
  await expect(lev).toHaveURL(/\/m\/\d+$/);
  await expect(row(anna, 'Поход на Вуоксу')).toBeVisible();
  // The name stands beside the heading and not inside it, so `..` steps up to the parent element
  // that holds both.
  await expect(lev.getByText('Не удалось добавить').locator('..')).toContainText('Марина');
});

test('the next member of a new group is found without emptying the search', async ({ openAs }) => {
  const lev = await openAs('olshansky');
  await begin(lev, /^Новая группа/);
  await pick(lev, 'Добавить участников', 'анна вер', /^Анна Вересова/);
  const search = dialog(lev).getByPlaceholder('Добавить участников');
  // The query is typed by keyboard on purpose, since `fill` would wipe out a leftover. Had `анна
  // вер` stayed in the field, the new letters would mix with it and Igor would not be found.
  await search.click();
  await lev.keyboard.type('игорь');
  await dialog(lev)
    .getByRole('button', { name: /^Игорь Ладогин/ })
    .click();
  // An array given to `toHaveText` also fixes the number and the order: exactly two members, Anna
  // first.
  await expect(dialog(lev).getByRole('listitem')).toHaveText([/Анна/, /Игорь/]);
  await search.fill('никого такого нет');
  await expect(dialog(lev).getByText('Ничего не найдено')).toBeVisible();
});

test('of two people with one name, the verified one shows the mark before the first message', async ({
  openAs,
  service,
}) => {
  // Both people share the name and hide when they were last seen; what tells them apart is the
  // login and the `verified` status.
  const twin = { username: 'Аркадий Белозёров', settings: {}, privacy: { lastSeenVisibility: 'nobody' } };
  const createdAt = new Date().toISOString();
  await service.put('users', 9001, { ...twin, id: 9001, login: 'belozerov', statuses: ['verified'], createdAt });
  await service.put('users', 9002, { ...twin, id: 9002, login: 'belozerov_ark', statuses: [], createdAt });
  const gleb = await openAs('gleb');
  const introduction = gleb.getByRole('region', { name: 'Информация о собеседнике' });
  for (const [login, marks] of [
    ['belozerov_ark', 0],
    ['belozerov', 1],
  ] as const) {
    await begin(gleb, /^Написать сообщение/);
    await pick(gleb, 'Поиск пользователей', login, new RegExp(`@${login}$`));
    await expect(introduction).toContainText(`@${login}`);
    // Only the main pane is searched, so a mark shown elsewhere on the page does not count.
    await expect(gleb.locator('.main-pane').getByAltText('Верифицирован')).toHaveCount(marks);
  }
});

test('a group is founded once, also by somebody who presses again on a slow line', async ({ openAs, service }) => {
  const lev = await openAs('olshansky');
  // The delay has to be in place before the first press, so that the request is still under way
  // when the dialog is closed and opened again.
  await service.disturb({ method: 'POST', path: '/chats/group', delayMs: 60_000 });
  await begin(lev, /^Новая группа/);
  await lev.getByPlaceholder('Название группы').fill('Медленный поход');
  await button(lev, 'Создать группу').click();
  await expect(button(lev, 'Создание…')).toBeVisible();
  await button(lev, 'Закрыть').click();
  await begin(lev, /^Новая группа/);
  // The title is not typed a second time. An empty one would bring an alert instead of
  // `Создание…`, so this press also shows that the closed dialog kept its text.
  await button(lev, 'Создать группу').click();
  await expect(button(lev, 'Создание…')).toBeVisible();
  await service.letGo();
  await expect(lev).toHaveURL(/\/m\/\d+$/);
  // Two presses were made while the first request hung, and still one row may appear.
  await expect(row(lev, 'Медленный поход')).toHaveCount(1);
});

test('a secret chat opens on both sides at once, and a private chat only with its first message', async ({
  openAs,
  service,
}) => {
  const [pavel, gleb] = [await openAs('pavel'), await openAs('gleb')];
  await begin(pavel, /^Написать сообщение/);
  await dialog(pavel).getByPlaceholder('Поиск пользователей').fill('никого такого нет');
  await expect(dialog(pavel)).toContainText('Ничего не найдено');
  await service.disturb({ path: '/users/search', times: 2, status: 503 }); // Both attempts fail: the socket and HTTP.
  // The search fails while the query stays in the field. The two failures are used up by then, so
  // `Повторить` finds Gleb without any typing.
  await dialog(pavel).getByPlaceholder('Поиск пользователей').fill('глеб');
  await button(pavel, 'Повторить').click();
  await expect(button(pavel, /^Глеб Осокин/)).toBeVisible();
  await pick(pavel, 'Поиск пользователей', 'глеб', /^Глеб Осокин/);
  // A private chat without messages has an address made from the other person, not a chat number.
  // The colon may appear encoded as `%3A`.
  await expect(pavel).toHaveURL(/\/m\/peer(:|%3A)\d+$/);

  await begin(pavel, /^Секретный чат/);
  await pick(pavel, 'Поиск пользователей', 'глеб', /^Глеб Осокин/);
  // The secret chat has its own number right away, and Gleb sees its row although nothing has been
  // written.
  await expect(pavel).toHaveURL(/\/m\/\d+$/);
  await expect(row(gleb, 'Павел Громов')).toBeVisible();
});

test('a public link leads to its channel, for visitors after the sign-in', async ({ openAs, visits }) => {
  const lev = await openAs('olshansky');
  await begin(lev, /^Новый канал/);
  await lev.getByPlaceholder('Название канала').fill('Вести мастерской');
  await lev.getByPlaceholder(/^Login/).fill('vesti_olha');
  await expect(dialog(lev)).toContainText('канал сможет найти и прочитать любой');
  await button(lev, 'Создать канал').click();
  await expect(lev).toHaveURL(/\/m\/\d+$/);

  const anna = await openAs('anna', { path: '/c/vesti_olha' });
  await expect(card(anna)).toContainText('Канал · @vesti_olha');
  await button(anna, 'Открыть').click();
  // Anna must arrive at the very address Lev has, number included, not just at some chat.
  await expect(anna).toHaveURL(lev.url());

  // One's own link leads to the saved messages.
  await anna.goto('/u/anna');
  await button(anna, 'Открыть').click();
  await expect(anna.getByRole('main').getByRole('heading', { name: 'Избранное' })).toBeVisible();

  // A fresh visit has nobody signed in, so the same kind of link asks for the sign-in first.
  // `next` carries the encoded path `/u/anna`, which lets the login page lead on to it.
  const visitor = await (await visits.begin()).newPage();
  await visitor.goto('/u/anna');
  await button(visitor, 'Войти и открыть').click();
  await expect(visitor).toHaveURL('/login?next=%2Fu%2Fanna');
});

test('invalid links say so and offer a way to continue', async ({ openAs }) => {
  const lev = await openAs('olshansky', { path: '/c/nobody' });
  // An empty login or token and an unknown one are separate cases with their own reasons, though
  // they share a title.
  for (const [path, title, reason] of [
    ['/c/nobody', 'Не найдено', '@nobody не существует'],
    ['/u/', 'Не найдено', 'В ссылке нет логина'],
    ['/invite/', 'Ссылка недействительна', 'Попросите прислать её ещё раз.'],
    ['/invite/wrong', 'Ссылка недействительна', 'Приглашение не найдено или больше не действует'],
  ] as const) {
    await lev.goto(path);
    await expect(card(lev)).toContainText(title);
    await expect(card(lev)).toContainText(reason);
  }
  await button(lev, 'На главную').click();
  await expect(lev).toHaveURL('/m');
});

test('an invite link lets people into a private group until it is revoked', async ({ openAs, service }) => {
  // No members are given, so the invitation counts the founder alone: `1 участник`.
  const { chat } = await service.as('olshansky', 'POST /chats/group', { title: 'Закрытый клуб', memberIds: [] });
  const path = `/chats/${(chat as { id: number }).id}/invites`;
  const { invite } = await service.as('olshansky', `POST ${path}`);
  const { id, token } = invite as { id: number; token: string };

  const marina = await openAs('marina', { path: `/invite/${token}` });
  await expect(card(marina)).toContainText('Группа · 1 участник');
  // Pavel opens the invitation while it is valid but presses only after it is revoked. The refusal
  // therefore comes from the check at joining, not from the one at opening.
  const pavel = await openAs('pavel', { path: `/invite/${token}` });
  await button(marina, 'Присоединиться').click();
  await expect(marina).toHaveURL(`/m/${(chat as { id: number }).id}`);
  await expect(row(marina, 'Закрытый клуб')).toBeVisible();
  // The invitation would look as if joining had failed.
  await marina.goBack();
  await expect(marina).toHaveURL('/m');
  await expect(row(marina, 'Закрытый клуб')).toBeVisible();

  // The link carries the token, but revoking goes by the id of the invite.
  await service.as('olshansky', `DELETE ${path}/${id}`);
  await button(pavel, 'Присоединиться').click();
  await expect(card(pavel)).toContainText('Приглашение не найдено или больше не действует');
});
