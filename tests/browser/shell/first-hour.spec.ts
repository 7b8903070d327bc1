import { findBrowser } from '../../../scripts/lib/find-browser.ts';
import { FAKE_DEVICES } from '../support/call-senses.ts';
import { expect, test } from '../support/fixtures.ts';
import { ScreenReader } from '../support/screen-reader.ts';

// The call later in the test needs a microphone, so the browser is started with imitated devices.
test.use({ launchOptions: { executablePath: findBrowser(), args: FAKE_DEVICES } });

test('the first hour works without a mouse and without seeing the screen', async ({ visits, openAs, service }) => {
  // A fresh visit that is not signed in, unlike the pages from openAs, because signing in is part
  // of what is tested.
  const page = await (await visits.begin()).newPage();
  const reader = await ScreenReader.start(page);
  // Polls, as the focus may move only after a page or dialog has been drawn. Only the named
  // properties are compared, and others may differ.
  const hears = (spoken: Record<string, unknown>) => expect.poll(() => reader.hear()).toMatchObject(spoken);
  await page.goto('/');
  await page.getByRole('button', { name: 'Войти', exact: true }).waitFor();
  await reader.press('Войти');
  await page.getByRole('button', { name: '@anna' }).waitFor();
  await reader.press(/@anna/);

  await page.getByRole('group', { name: 'Марина Снежина' }).waitFor();
  await reader.goTo('Лев Ольшанский');
  // Inside the list the arrow keys lead from chat to chat. The returned description is what a
  // listener learns about the chat before opening it.
  const { description } = await reader.goTo('Марина Снежина', 'ArrowDown');
  // Matches, for example, "Новое: Привет 1 новое 12:30": the preview, the count of unread messages
  // and then a time or "вчера".
  expect(description).toMatch(/^Новое: .+ 1 новое (\d\d:\d\d|вчера)$/);
  await page.keyboard.press('Enter');
  await hears({ role: 'textbox', name: 'Сообщение' });
  await page.keyboard.type('Уже иду');
  await page.keyboard.press('Enter');
  const own = page.getByRole('article', { name: 'Ваше сообщение: Уже иду' });
  await expect(own).toHaveAccessibleDescription(/Отправлено|Доставлено/);

  const marina = await openAs('marina');
  await marina.getByRole('group', { name: 'Анна Вересова' }).press('Enter');
  // Marina has opened the chat in between, so the same message must change its spoken state
  // without any action by Anna.
  await expect(own).toHaveAccessibleDescription(/Прочитано/);
  await marina.getByRole('textbox', { name: 'Сообщение' }).fill('Чайник кипит');
  await marina.keyboard.press('Enter');
  // The new message is announced in exactly one polite live region, so it is neither missed nor
  // read twice.
  await expect(page.locator('.main-pane [aria-live="polite"]', { hasText: 'Чайник кипит' })).toHaveCount(1);

  // Focus is in the text field, so the messages are reached backwards.
  await reader.goTo(/^Сообщение от Марина Снежина: Чайник кипит/, 'Shift+Tab');
  await reader.press('Ответить');
  await hears({ role: 'textbox', name: 'Сообщение' });
  await page.keyboard.type('Бегу');
  await page.keyboard.press('Enter');
  await expect(marina.getByRole('article').last()).toContainText('Бегу');

  await reader.press('Аудиозвонок', 'Shift+Tab');
  await page.getByRole('dialog').waitFor();
  await reader.press('Аудиозвонок');
  await expect(marina.getByRole('dialog')).toHaveAccessibleName('Анна Вересова');
  // The call is minimised first, so ending it must also be possible from its small form.
  await reader.press('Свернуть звонок');
  await reader.press('Завершить звонок');
  await expect(marina.getByRole('dialog')).toBeHidden();

  await reader.goTo('Марина Снежина', 'Shift+Tab');
  await page.keyboard.press('Shift+Tab');
  await reader.press('Лев Ольшанский', 'ArrowDown');
  await hears({ role: 'textbox', name: 'Сообщение' });
  await reader.goTo(/^Ваше сообщение/, 'Shift+Tab');
  await reader.goTo(/^Ваше сообщение: Фото/, 'ArrowUp');
  await reader.press('Открыть фото');
  await hears({ role: 'dialog', name: 'Цапля.webp' });
  await page.keyboard.press('Escape');
  // Closing the picture has to return the focus to the button that opened it, or the user would
  // lose their place.
  await hears({ role: 'button', name: 'Открыть фото' });
  await reader.goTo(/^Ваше сообщение: Фото/, 'Shift+Tab');
  // The keyboard's way to open a context menu. The focus must then move into it, as the next check
  // expects.
  await page.keyboard.press('Shift+F10');
  await hears({ role: 'menuitem' });
  await reader.press('Поставить реакцию 🔥', 'ArrowUp');
  // After the choice the focus is back on the message, whose description now includes the
  // reaction.
  await hears({ role: 'article', description: expect.stringContaining('🔥') });

  await reader.press('Новое сообщение', 'Shift+Tab');
  await page.getByRole('dialog').waitFor();
  await page.keyboard.press('Escape');
  await hears({ role: 'button', name: 'Новое сообщение' });

  await reader.press('Настройки', 'Shift+Tab');
  await reader.press(/^Уведомления/);
  await hears({ role: 'heading', name: 'Уведомления' });
  expect(await reader.goTo('Звук уведомлений')).toMatchObject({ role: 'switch', isOn: true });
  await page.keyboard.press('Space');
  await hears({ name: 'Звук уведомлений', isOn: false });
  // Confirms on the service's side that Anna's steps led to real messages and not just to changes
  // on the screen.
  expect(await service.changesBy('anna')).toContainEqual(expect.stringMatching(/^POST \/chats\/\d+\/messages/));
});
