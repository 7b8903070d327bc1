/** Admins and members of a group or channel see each other's changes at once. */

import { readFileSync } from 'node:fs';
import { createRequire } from 'node:module';
import type { Page } from '@playwright/test';
import type { AxeResults } from 'axe-core';
import { button, editor } from '../support/app-parts.ts';
import { type CoreClient, expect, test } from '../support/core-client.ts';
import type { ServiceControl } from '../support/service-control.ts';

/**
 * The source of axe as text, to be put into the page as a script. An ES module has no require, so
 * one is created to find the file in the installed package.
 */
const AXE = readFileSync(createRequire(import.meta.url).resolve('axe-core/axe.min.js'), 'utf8');

const PHOTO = 'service/demo/files/photos/pines.jpg';

const memberRow = (page: Page, name: string) => page.getByRole('listitem').filter({ hasText: name });
/**
 * Several alerts can stand in the page; the last one is taken for the failure that was caused just
 * before.
 */
const failure = (page: Page) => page.getByRole('alert').last();
const agree = (page: Page) => button(page, 'Продолжить').click();
const goBack = (page: Page) => button(page, 'Назад').click();

/**
 * The owner is olshansky. What is given in `more` comes last, so its memberIds replace the empty
 * list. The id is returned as text, because the settings compare it strictly with the ids in the
 * store.
 */
async function create(service: ServiceControl, kind: 'group' | 'channel', title: string, more: object = {}) {
  const { chat } = await service.as('olshansky', `POST /chats/${kind}`, { title, memberIds: [], ...more });
  return String((chat as { id: number }).id);
}

async function idOf(service: ServiceControl, login: string): Promise<number> {
  const { data } = (await service.as(login, 'GET /me')) as { data: { user: { id: number } } };
  return data.user.id;
}

/**
 * Mounts the settings inside a signed-in page and returns that page. A second call after closing
 * opens them anew in the same page, with the same stores.
 */
async function openSettings({ page }: CoreClient, chatId: string, theme = 'light'): Promise<Page> {
  // The function runs in the browser and cannot see the variables of the test, so the id and the
  // theme are handed over as arguments.
  await page.evaluate(
    async ([id, look]) => {
      // The cast keeps TypeScript from resolving a path that has a meaning only for the server of
      // the page.
      const parts = await import('/tests/browser/group-settings/chat-settings-parts.tsx' as string);
      parts.showSettings(id, look);
    },
    [chatId, theme] as const,
  );
  return page;
}

test('a promoted member can manage the group at once, and a removed one loses access', async ({
  openCoreAs,
  service,
}) => {
  const memberIds = await Promise.all(['anna', 'igor', 'pavel', 'olga', 'timur'].map((login) => idOf(service, login)));
  const chatId = await create(service, 'group', 'Правление', { memberIds });
  const lev = await openSettings(await openCoreAs('olshansky'), chatId);
  const timur = await openSettings(await openCoreAs('timur'), chatId);
  // This button shows that the settings have been drawn; without it, the missing name field below
  // would prove nothing.
  await expect(button(timur, /^Участники/)).toBeVisible();
  await expect(timur.getByPlaceholder('Название')).toHaveCount(0);

  await button(lev, /^Участники/).click();
  await expect(memberRow(lev, 'Лев Ольшанский').getByRole('button')).toHaveCount(1);
  await memberRow(lev, 'Тимур').getByTitle('Назначить админом').click();
  await agree(lev);
  await expect(memberRow(lev, 'Тимур')).toContainText('Админ');
  // The field for the name appears in the settings that Timur already has open, without a reload.
  await expect(timur.getByPlaceholder('Название')).toHaveValue('Правление');

  await button(timur, /^Участники/).click();
  await expect(timur.getByTitle('Назначить админом')).toHaveCount(0);
  await button(timur, 'Добавить').click();
  // "ан" fits both Антон and Анна. Anna is a member already, so her name may stand once, in the
  // list of members, and not a second time among the results.
  await timur.getByPlaceholder('Поиск пользователей').fill('ан');
  await expect(button(timur, /^Антон Белов/)).toBeVisible();
  await expect(timur.getByRole('dialog').getByText('Анна Вересова')).toHaveCount(1);
  await button(timur, /^Антон Белов/).click();
  // The owner and five members make six, and Антон is the seventh. The change is made by Timur and
  // checked on the page of the owner.
  await expect(lev.getByRole('heading', { name: 'Участники (7)' }).first()).toBeVisible();
  await expect(memberRow(lev, 'Антон Белов')).toBeVisible();

  // Without the delay, the row could vanish before its disabled button is seen.
  await service.disturb({ method: 'DELETE', path: '/members/', delayMs: 1500 });
  await memberRow(lev, 'Тимур').getByTitle('Удалить').click();
  await agree(lev);
  await expect(memberRow(lev, 'Тимур').getByTitle('Удалить')).toBeDisabled();
  await expect(timur.getByText('Чата больше нет')).toBeVisible();
  await expect(memberRow(lev, 'Тимур')).toHaveCount(0);
});

test('on a slow line, adding a member leaves the search for the next one open', async ({ openCoreAs, service }) => {
  const chatId = await create(service, 'group', 'Правление');
  const page = await openSettings(await openCoreAs('olshansky'), chatId);
  await button(page, /^Участники/).click();
  await button(page, 'Добавить').click();
  const search = page.getByPlaceholder('Поиск пользователей');
  // Holds the first addition, so that the next name is typed before the reply comes.
  await service.disturb({ method: 'POST', path: '/members$', delayMs: 60_000 });
  await search.fill('анна');
  await button(page, /^Анна Вересова/).click();
  await search.fill('игорь');
  await service.letGo();
  await expect(memberRow(page, 'Анна Вересова')).toBeVisible();
  // The reply to the first addition must neither clear nor close a search that has moved on to
  // another name.
  await expect(search).toHaveValue('игорь');
  await button(page, /^Игорь Ладогин/).click();
  await expect(memberRow(page, 'Игорь Ладогин')).toBeVisible();
  // This time nothing new was typed after the press, so the search closes when the member is
  // added.
  await expect(search).toHaveCount(0);
});

test('the question before a member is removed or made admin says which of two namesakes is meant', async ({
  openCoreAs,
  service,
}) => {
  const memberIds = await Promise.all(['anna', 'igor', 'pavel'].map((login) => idOf(service, login)));
  // Gives igor the displayed name of anna, so their rows and questions can be told apart by login
  // alone.
  await service.as('igor', 'PATCH /profile', { username: 'Анна Вересова' });
  const chatId = await create(service, 'group', 'Правление', { memberIds });
  const page = await openSettings(await openCoreAs('olshansky'), chatId);
  await button(page, /^Участники/).click();
  // The login is added to the name where two members share it. Павел has no namesake, so the exact
  // match requires his name to stand alone.
  for (const [person, action, title] of [
    ['@igor', 'Назначить админом', 'Анна Вересова (@igor)'],
    ['@anna', 'Удалить', 'Анна Вересова (@anna)'],
    ['@pavel', 'Удалить', 'Павел Громов'],
  ] as const) {
    await memberRow(page, person).getByTitle(action).click();
    await expect(page.getByRole('heading', { name: title, exact: true })).toBeVisible();
    // Cancelling leaves the members and their roles as they were for the next question.
    await button(page, 'Отмена').click();
  }
});

test('the subscribers of a large channel load while its owner scrolls or searches', async ({ openCoreAs, service }) => {
  const { chats } = (await service.as('vera', 'GET /chats')) as { chats: { id: number; login?: string }[] };
  const channel = chats.find(({ login }) => login === 'gorod_u_reki');
  const vera = await openSettings(await openCoreAs('vera'), String(channel?.id));
  await button(vera, /^Участники/).click();
  const rows = vera.getByRole('dialog').getByRole('listitem');
  await expect(rows).toHaveCount(50);
  // Bringing the last row into view makes the list load the next fifty.
  await rows.last().scrollIntoViewIfNeeded();
  await expect(rows).toHaveCount(100);
  await vera.getByPlaceholder('Найти участника').fill('@gorod05');
  await expect(rows).toContainText(Array.from({ length: 10 }, (_, last) => `@gorod05${last}`));
});

test('admins open the settings from the header of the chat', async ({ openAs, service }) => {
  const annaId = await idOf(service, 'anna');
  const chatId = await create(service, 'group', 'Дачный совет', { memberIds: [annaId] });
  const [lev, anna] = [
    await openAs('olshansky', { path: `/m/${chatId}` }),
    await openAs('anna', { path: `/m/${chatId}` }),
  ];
  await expect(anna.getByRole('heading', { name: 'Дачный совет' })).toBeVisible();
  await button(anna, 'Действия с чатом').click();
  // An item that members have, too, shows that the menu is open, so the missing item for the
  // settings means something.
  await expect(anna.getByRole('menuitem', { name: 'Запланированные' })).toBeVisible();
  const settings = anna.getByRole('menuitem', { name: 'Настройки чата' });
  await expect(settings).toHaveCount(0);
  await service.as('olshansky', `PATCH /chats/${chatId}/members/${annaId}`, { role: 'admin' });
  // The menu has stayed open, and the item appears in it as soon as the role changes.
  await expect(settings).toBeVisible();

  await button(lev, 'Действия с чатом').click();
  await lev.getByRole('menuitem', { name: 'Настройки чата' }).click();
  await button(lev, 'Удалить группу').click();
  await agree(lev);
  // The deletion leads both users back to the list of chats, also the one who did not ask for it.
  for (const page of [lev, anna]) await expect(page).toHaveURL('/m');
});

test('a slow deletion does not affect a chat that was opened meanwhile', async ({ openAs, service }) => {
  const [slow, next] = [
    await create(service, 'group', 'Долгие проводы'),
    await create(service, 'group', 'Новый проект'),
  ];
  const lev = await openAs('olshansky', { path: `/m/${slow}` });
  await button(lev, 'Действия с чатом').click();
  await lev.getByRole('menuitem', { name: 'Настройки чата' }).click();
  await service.disturb({ method: 'DELETE', path: `^/chats/${slow}`, times: 2, delayMs: 1000 });
  await button(lev, 'Удалить группу').click();
  await agree(lev);
  await lev.keyboard.press('Escape');
  // The wait is set up before the other chat is opened, because the reply could come while that is
  // going on.
  const deleted = lev.waitForResponse((response) => response.request().method() === 'DELETE');
  await lev.getByRole('group', { name: 'Новый проект' }).click();
  await deleted;
  await editor(lev).fill('Начинаем');
  await lev.keyboard.press('Enter');
  await expect(lev.getByRole('group', { name: 'Новый проект' })).toContainText('Начинаем');
  // A deletion normally leads to the list of chats. This late reply belongs to a chat that is no
  // longer open, so the address must stay with the new one.
  await expect(lev).toHaveURL(`/m/${next}`);
});

test('changes that the service refuses are undone, and the user is told', async ({ openCoreAs, service }) => {
  const chatId = await create(service, 'channel', 'Вестник');
  const lev = await openSettings(await openCoreAs('olshansky'), chatId);
  // Has the service refuse a request that comes over the socket, with a reason that the user
  // should see.
  const refuse = (method: string, path: string) =>
    service.disturb({ via: 'socket', method, path, status: 409, message: 'Сейчас нельзя' });

  // A channel already has this login in lower case, so the refusal also shows that case makes no
  // difference. The alert joins its title and the reason without a space.
  await lev.getByLabel('Login').fill('Gorod_U_Reki');
  await button(lev, 'Сохранить').click();
  await expect(failure(lev)).toHaveText('Не удалось сохранитьЭтот логин уже занят');

  const comments = lev.getByRole('switch', { name: 'Комментарии к постам' });
  await refuse('PATCH', '/comments$');
  await comments.click();
  await expect(failure(lev)).toHaveText('Не удалось изменить настройку комментариевСейчас нельзя');
  // The switch was turned off by the press; after the refusal it has to stand where the service
  // left it.
  await expect(comments).toBeChecked();

  const privateAccess = lev.getByRole('switch', { name: 'Частный доступ' });
  // The dollar sign ends the pattern at the chat itself, so requests for its members or invites
  // are left alone.
  await refuse('PATCH', `/chats/${chatId}$`);
  await privateAccess.click();
  await button(lev, 'Открыть').click();
  await expect(privateAccess).toBeChecked();

  await lev.getByLabel('Фото чата').setInputFiles({ name: 'a.txt', mimeType: 'text/plain', buffer: Buffer.from('a') });
  await expect(failure(lev)).toHaveText('Загрузите изображение');

  await button(lev, /^Ссылки-приглашения/).click();
  await button(lev, 'Создать ссылку').click();
  await expect(lev.getByRole('listitem')).toContainText('использований: 0');
  await refuse('DELETE', '/invites/');
  await lev.getByTitle('Удалить ссылку').click();
  await agree(lev);
  await expect(failure(lev)).toContainText('Не удалось удалить ссылку приглашения');
  // The link is still there after the refusal, and its button can be used for another attempt.
  await expect(lev.getByTitle('Удалить ссылку')).toBeEnabled();

  await lev.keyboard.press('Escape');
  await button(lev, 'Удалить канал').click();
  await agree(lev);
  await expect(lev.getByRole('dialog')).toHaveCount(0);
  // The closed dialog alone would not prove the deletion, so the service is asked and has to
  // answer that there is no such chat.
  await expect(service.as('olshansky', `GET /chats/${chatId}`)).rejects.toThrow('404');
});

test('switches that were pressed quickly show what the service holds, also when it refused the first press', async ({
  openCoreAs,
  service,
}) => {
  const chatId = await create(service, 'channel', 'Вестник');
  const lev = await openSettings(await openCoreAs('olshansky'), chatId);
  // Releases the held requests before it reads the chat. It is polled, so a request that is sent
  // after an earlier reply gets released in the next round.
  const answered = async () => {
    await service.letGo();
    return (await service.as('olshansky', `GET /chats/${chatId}`)).chat;
  };
  for (const [name, path, on, off] of [
    ['Частный доступ', `/chats/${chatId}$`, { visibility: 'private' }, { visibility: 'public' }],
    ['Комментарии к постам', '/comments$', { commentsEnabled: true }, { commentsEnabled: false }],
  ] as const) {
    const control = lev.getByRole('switch', { name });
    // Presses once for each given state and expects the switch to show it at once, while the
    // requests are still held. Private access asks a question when it is turned off, but not when
    // it is turned on.
    const press = async (...states: boolean[]) => {
      for (const checked of states) {
        await control.click();
        if (!checked && name === 'Частный доступ') await button(lev, 'Открыть').click();
        await expect(control).toBeChecked({ checked });
      }
    };
    await expect(control).toBeChecked();
    // The first request is held and then refused. The presses go off, on, off, so the service must
    // end with the value "off", and the refusal must not turn the switch back on.
    await service.disturb({ method: 'PATCH', path, delayMs: 60_000, status: 409 });
    await press(false, true, false);
    await expect.poll(answered).toMatchObject(off);
    await expect(control).not.toBeChecked();
    // The same from the other side and without a refusal: on, off, on has to end as on, both in
    // the service and on the switch.
    await service.disturb({ method: 'PATCH', path, delayMs: 60_000 });
    await press(true, false, true);
    await expect.poll(answered).toMatchObject(on);
    await expect(control).toBeChecked();
  }
});

for (const [kind, loss] of [
  ['group', 'прочитать всю переписку'],
  ['channel', 'прочитать все публикации'],
] as const) {
  test(`whoever opens a private ${kind} for all is told that its history becomes public`, async ({
    openCoreAs,
    service,
  }) => {
    const chatId = await create(service, kind, 'Семейный совет');
    const lev = await openSettings(await openCoreAs('olshansky'), chatId);
    const stored = async () => (await service.as('olshansky', `GET /chats/${chatId}`)).chat;
    const control = lev.getByRole('switch', { name: 'Частный доступ' });
    await control.click();
    await expect(lev.getByText(loss)).toBeVisible();
    // Cancelling must leave the switch on and the chat private in the service, before the same
    // press is made again and confirmed.
    await button(lev, 'Отмена').click();
    await expect(control).toBeChecked();
    expect(await stored()).toMatchObject({ visibility: 'private' });
    await control.click();
    await button(lev, 'Открыть').click();
    await expect.poll(stored).toMatchObject({ visibility: 'public' });
    // Making the chat private again takes one press and no question, since nothing is disclosed by
    // it.
    await control.click();
    await expect.poll(stored).toMatchObject({ visibility: 'private' });
  });
}

test('a refused deletion does not bring back what was deleted after it', async ({ openCoreAs, service }) => {
  const chatId = await create(service, 'group', 'Стройка');
  const [first, second] = [{ title: 'Кровля' }, { title: 'Окна' }];
  for (const kind of ['topics', 'statuses', 'invites']) {
    for (const label of [first, second]) await service.as('olshansky', `POST /chats/${chatId}/${kind}`, label);
  }
  const lev = await openSettings(await openCoreAs('olshansky'), chatId);
  for (const [section, title, kind] of [
    [/^Темы/, 'Удалить тему', 'topics'],
    [/^Статусы/, 'Удалить статус', 'statuses'],
    [/^Ссылки/, 'Удалить ссылку', 'invites'],
  ] as const) {
    await button(lev, section).click();
    const bins = lev.getByTitle(title);
    await expect(bins).toHaveCount(2);
    // Two disturbances wait for the two deletions of this section: one is held and then refused,
    // the other is held and then carried out.
    await service.disturb({
      method: 'DELETE',
      path: `/${kind}/`,
      delayMs: 60_000,
      status: 409,
      message: 'Сейчас нельзя',
    });
    await service.disturb({ method: 'DELETE', path: `/${kind}/`, delayMs: 60_000 });
    for (const left of [1, 0]) {
      await bins.first().click();
      await agree(lev);
      // The entries leave the screen at once, although neither deletion has been answered: first
      // one is left, then none.
      await expect(bins).toHaveCount(left);
    }
    // The list that loads after the refusal still holds the second entry.
    await service.letGo(1);
    await expect(failure(lev)).toContainText('Сейчас нельзя');
    // The refused entry returns alone. The other deletion is still open, and its entry must stay
    // hidden even though the service lists it.
    await expect(bins).toHaveCount(1);
    await service.letGo();
    // The service must really have lost one entry; only then does the next check say something
    // about the state after both replies.
    await expect.poll(() => countLeft(service, chatId, kind)).toBe(1);
    await expect(bins).toHaveCount(1);
    await goBack(lev);
  }
});

async function countLeft(service: ServiceControl, chatId: string, kind: string): Promise<number> {
  const reply = (await service.as('olshansky', `GET /chats/${chatId}/${kind}`)) as Record<string, object[]>;
  // A deleted invite can remain in the list with a revokedAt, so such entries are left out. Topics
  // and statuses without that field all count, and a missing list counts as zero.
  return reply[kind]?.filter((entry) => !('revokedAt' in entry) || !entry.revokedAt).length ?? 0;
}

test('saving one field of a chat takes along neither another admin’s change nor what was given up', async ({
  openCoreAs,
  service,
}) => {
  const chatId = await create(service, 'group', 'Стройка', { memberIds: [await idOf(service, 'anna')] });
  const core = await openCoreAs('olshansky');
  const lev = await openSettings(core, chatId);
  const [name, description] = [lev.getByLabel('Название'), lev.getByLabel('Описание')];
  const stored = async () => (await service.as('anna', `GET /chats/${chatId}`)).chat;
  const reopen = async () => {
    // A press beside the settings closes them.
    await lev.mouse.click(5, 5);
    // The old settings have to be gone before new ones are mounted, otherwise the fields would be
    // found twice.
    await expect(lev.getByRole('dialog')).toHaveCount(0);
    await openSettings(core, chatId);
  };
  await name.fill('Долгострой');
  await description.fill('Дом у реки');
  await reopen();
  // What was typed before closing does not slip back into the fields by itself; they show what the
  // service holds.
  await expect(name).toHaveValue('Стройка');
  // Nothing was changed, so nothing is sent.
  await button(lev, 'Сохранить').click();
  // The name changes from outside while the settings are open, and an untouched field has to
  // follow it.
  await service.as('olshansky', `PATCH /chats/${chatId}`, { title: 'Новоселье' });
  await expect(name).toHaveValue('Новоселье');
  await description.fill('Дом у моря');
  await button(lev, 'Сохранить').click();
  // Saving the description must not send the name along. The new name "Новоселье" stays in the
  // service.
  await expect.poll(stored).toMatchObject({ title: 'Новоселье', description: 'Дом у моря' });

  // The text is not lost, and comes back when it is wanted.
  await expect(lev.getByText('Не сохранено: название, описание')).toBeVisible();
  await button(lev, 'Вернуть').click();
  // "Вернуть" brings back the texts that were given up earlier, not what has been saved since.
  await expect(name).toHaveValue('Долгострой');
  await expect(description).toHaveValue('Дом у реки');

  await service.disturb({ method: 'PATCH', path: `/chats/${chatId}`, status: 403, message: 'Сейчас нельзя' });
  await button(lev, 'Сохранить').click();
  await expect(failure(lev)).toContainText('Сейчас нельзя');
  // After the refusal, the text stays in its field, so the user can see what was not accepted.
  await expect(name).toHaveValue('Долгострой');
  await lev.getByLabel('Login').fill('stroyka_u_reki.g');
  await expect(lev.getByText('Не сохранено: название, описание')).toBeVisible();
  await button(lev, 'Сохранить').click();
  const login = 'stroyka_u_reki.g';
  // The login is saved alone: the refused name and description are not sent again with it, and the
  // stored ones remain.
  await expect.poll(stored).toMatchObject({ title: 'Новоселье', description: 'Дом у моря', login });
  // The button was pressed four times, but two changes are expected: the description and the
  // login. The press with nothing to save and the refused one must not add to them.
  const saves = (await service.changesBy('olshansky')).filter((change) => change === `PATCH /chats/${chatId}`);
  expect(saves).toHaveLength(2);
});

test('a name that was cleared by mistake does not come back with the unsaved description', async ({
  openCoreAs,
  service,
}) => {
  const chatId = await create(service, 'group', 'Стройка');
  const core = await openCoreAs('olshansky');
  const lev = await openSettings(core, chatId);
  await lev.getByLabel('Название').fill('');
  await lev.getByLabel('Описание').fill('Дом у реки');
  // A chat cannot be saved without a name, so the description is not sent either and becomes an
  // unsaved text when the settings close.
  await expect(button(lev, 'Сохранить')).toBeDisabled();
  await lev.mouse.click(5, 5);
  await expect(lev.getByRole('dialog')).toHaveCount(0);

  await openSettings(core, chatId);
  // The notice names the description alone. The empty name is not kept, so "Вернуть" leaves
  // "Стройка" in its field and the chat can be saved.
  await expect(lev.getByText('Не сохранено: описание')).toBeVisible();
  await button(lev, 'Вернуть').click();
  await button(lev, 'Сохранить').click();
  const stored = async () => (await service.as('olshansky', `GET /chats/${chatId}`)).chat;
  await expect.poll(stored).toMatchObject({ title: 'Стройка', description: 'Дом у реки' });
});

test('a name that met a failure of the service stays in its field, and is saved with the next one', async ({
  openCoreAs,
  service,
}) => {
  const chatId = await create(service, 'group', 'Стройка');
  const lev = await openSettings(await openCoreAs('olshansky'), chatId);
  await lev.getByLabel('Название').fill('Новоселье');
  // A failing service differs from a refusal: it has not judged the name, so the name stays due
  // and goes along with the next save.
  await service.disturb({ method: 'PATCH', path: `/chats/${chatId}`, status: 503, times: 2 });
  await button(lev, 'Сохранить').click();
  await expect(failure(lev)).toContainText('Не удалось сохранить');
  // Calls off what is left of the disturbance, so that the next save can succeed.
  await service.calm();
  await lev.getByLabel('Описание').fill('Дом у реки');
  await expect(lev.getByLabel('Название')).toHaveValue('Новоселье');
  await button(lev, 'Сохранить').click();
  const stored = async () => (await service.as('olshansky', `GET /chats/${chatId}`)).chat;
  await expect.poll(stored).toMatchObject({ title: 'Новоселье', description: 'Дом у реки' });

  // Nothing is said of a failure that a correction has made good.
  await service.disturb({ method: 'PATCH', path: `/chats/${chatId}`, status: 503, delayMs: 1000 });
  // The first save is slow and fails, and the corrected spelling is sent while it is still under
  // way. The late failure concerns a name that is no longer wanted.
  for (const name of ['Новасёлы', 'Новосёлы']) {
    await lev.getByLabel('Название').fill(name);
    await button(lev, 'Сохранить').click();
  }
  await expect.poll(stored).toMatchObject({ title: 'Новосёлы' });
  await expect(lev.getByRole('alert')).toHaveCount(0);
});

test('a new picture of a chat shows at once, and a refused one gives way to that of another admin', async ({
  openCoreAs,
  service,
}) => {
  const annaId = await idOf(service, 'anna');
  const chatId = await create(service, 'group', 'Стройка', { memberIds: [annaId] });
  await service.as('olshansky', `PATCH /chats/${chatId}/members/${annaId}`, { role: 'admin' });
  const core = await openCoreAs('olshansky');
  const lev = await openSettings(core, chatId);
  // Reads the picture from the store in the page, where a preview can be told from a stored
  // picture by its address.
  const shown = async () => (await core.call<{ avatar?: string }>('stores/chat-store', 'findChat', chatId)).avatar;
  // Waits until the upload has left the page. The disturbance set before is thus meant for this
  // upload, and not for the one that anna sends next.
  const choose = async () => {
    const isSent = lev.waitForRequest(/\/avatar$/);
    await lev.getByLabel('Фото чата').setInputFiles(PHOTO);
    await isSent;
  };

  await service.disturb({ method: 'POST', path: '/avatar$', delayMs: 60_000, status: 409, message: 'Сейчас нельзя' });
  await choose();
  // The picture shows before the service has answered: a blob address points to the file in the
  // browser itself.
  expect(await shown()).toMatch(/^blob:/);
  const dataUrl = `data:image/jpeg;base64,${readFileSync(PHOTO, 'base64')}`;
  const { chat } = await service.as('anna', `POST /chats/${chatId}/avatar`, { dataUrl });
  const ofAnna = (chat as { avatar: string }).avatar;
  // The request has left the page, but may not have reached the service when letGo is first
  // called. The release is therefore repeated until the failure shows.
  await expect(async () => {
    await service.letGo();
    await expect(failure(lev)).toContainText('Не удалось загрузить аватарку', { timeout: 500 });
  }).toPass();
  // After the refusal, the chat gets the picture that anna set during the upload, and not the one
  // it had before.
  await expect.poll(shown).toContain(ofAnna);

  // A list that was asked for during the upload still has the old picture.
  await service.disturb({ method: 'POST', path: '/avatar$', delayMs: 60_000 });
  await choose();
  // The time is taken while the upload is held, and so marks the list below as older than the new
  // picture.
  const askedAt = await core.call('moment', 'moment');
  const old = { ...(await core.call<object>('stores/chat-store', 'findChat', chatId)), avatar: ofAnna };
  await expect(async () => {
    await service.letGo();
    await expect(lev.getByTitle('Сменить фото')).toBeEnabled({ timeout: 500 });
  }).toPass();
  await lev.evaluate(
    async ([chat, time]) => {
      const { useChatStore } = await import('/src/core/stores/chat-store.ts' as string);
      useChatStore.getState().setChats([chat], time);
    },
    [old, askedAt] as const,
  );
  // The older list must not bring back the picture of anna, and the preview must have given way to
  // the address from the service.
  expect(await shown()).not.toContain(ofAnna);
  expect(await shown()).not.toMatch(/^blob:/);
});

test('every member chooses topics, but cannot hide the last one', async ({ openCoreAs, service }) => {
  const chatId = await create(service, 'group', 'Стройка', { memberIds: [await idOf(service, 'anna')] });
  const lev = await openSettings(await openCoreAs('olshansky'), chatId);
  await button(lev, 'Темы').click();
  await lev.getByPlaceholder('Название темы').fill('Кровля');
  await lev.getByRole('button', { name: 'Цвет темы: оранжевый' }).click();
  await button(lev, 'Создать тему').click();
  const roof = lev.getByRole('switch', { name: 'Кровля' });
  await expect(roof).toBeChecked();

  const anna = await openSettings(await openCoreAs('anna'), chatId);
  await button(anna, /^Темы/).click();
  // With "Все" turned off, "Кровля" is the last visible topic, so its switch is locked.
  await anna.getByRole('switch', { name: 'Все' }).click();
  await expect(anna.getByRole('switch', { name: 'Кровля' })).toBeDisabled();
  await expect(anna.getByTitle('Удалить тему')).toHaveCount(0);
  // The choice of topics is personal: what anna hides stays visible for the owner.
  await expect(lev.getByRole('switch', { name: 'Все' })).toBeChecked();

  await service.disturb({ method: 'DELETE', path: '/topics/', status: 403, message: 'Сейчас нельзя' });
  await lev.getByTitle('Удалить тему').click();
  await agree(lev);
  await expect(failure(lev)).toContainText('Не удалось удалить тему');
  // The topic was to be deleted, but the service refused, so it has to stand in the list again.
  await expect(roof).toBeVisible();
});

test('the statistics of a channel belong to the latest chosen period', async ({ openCoreAs, service }) => {
  const { resolved } = (await service.as('vera', 'GET /handles/gorod_u_reki')) as { resolved: { chatId: number } };
  const vera = await openSettings(await openCoreAs('vera'), String(resolved.chatId));
  await button(vera, /^Статистика/).click();
  const days = vera.getByRole('list', { name: 'Присоединения по дням' }).getByRole('listitem');
  await expect(days).toHaveCount(14);

  // The answer for 90 days is held back, so that the one for 7 days overtakes it. The dot in the
  // pattern also matches the question mark of the address.
  await service.disturb({ via: 'http', path: 'statistics.days=90', delayMs: 1500 });
  // A request that the page calls off is reported as failed. The wait is set up before the period
  // changes, as the report may come at once.
  const calledOff = vera.waitForEvent('requestfailed', (request) => request.url().includes('statistics?days=90'));
  await vera.getByLabel('Период').selectOption('90 дней');
  await vera.getByLabel('Период').selectOption('7 дней');
  await expect(days).toHaveCount(7);
  await calledOff;

  await service.disturb({ via: 'http', path: 'statistics.days=0', status: 503, message: 'Сейчас нельзя' });
  await vera.getByLabel('Период').selectOption('Всё время');
  await expect(vera.getByRole('alert')).toContainText('Сейчас нельзя');
  // The seven days of the period before must not remain under the error, where they would pass for
  // the chosen one.
  await expect(days).toHaveCount(0);
  await button(vera, 'Повторить').click();
  await expect(days).not.toHaveCount(0);
});

// The themes have their own colours, so the contrast has to be checked in both.
for (const theme of ['light', 'dark']) {
  test(`axe finds no problems in the ${theme} theme`, async ({ openCoreAs, service }) => {
    const { resolved } = (await service.as('vera', 'GET /handles/gorod_u_reki')) as { resolved: { chatId: number } };
    const vera = await openSettings(await openCoreAs('vera'), String(resolved.chatId), theme);
    // axe judges colours as they are at that moment, and one caught in the middle of a transition
    // could look like a fault.
    await vera.emulateMedia({ reducedMotion: 'reduce' });
    await vera.addScriptTag({ content: AXE });
    const expectNoFaults = async () => {
      const { violations } = (await vera.evaluate('axe.run("[role=dialog]")')) as AxeResults;
      // Lists the rule and the HTML of every element at fault, so that a failed comparison with
      // the empty list says what to correct.
      expect(violations.flatMap(({ id, nodes }) => nodes.map((node) => `${id}: ${node.html}`))).toEqual([]);
    };
    await expect(button(vera, 'Сохранить')).toBeEnabled();
    await expectNoFaults();
    await button(vera, /^Участники/).click();
    await expectNoFaults();
    await goBack(vera);
    await button(vera, /^Статистика/).click();
    await button(vera, 'Кто отреагировал').first().click();
    // The check has to include the opened list of reactions, so one of them must be visible first.
    await expect(vera.getByText(/❤️|👍|🔥/).first()).toBeVisible();
    await vera.mouse.move(0, 0); // A button under the pointer is intentionally paler.
    await expectNoFaults();
  });
}
