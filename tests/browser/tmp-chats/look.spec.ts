/*
 * Takes a screenshot of the chat settings in a wide light window and on a dark phone, after one
 * round that changes the fields and closes the dialog.
 */
import { expect, test } from '../support/fixtures.ts';
import { openGroup } from '../conversation/message-log.ts';
for (const [name, look, theme] of [
  ['wide', {}, 'light'],
  ['phone', { phone: true }, 'dark'],
] as const)
  test(`look ${name}`, async ({ openAs, service }) => {
    const chatId = await openGroup(service, ['anna', 'igor']);
    const page = await openAs('anna', { ...look, path: `/m/${chatId}` });
    await page.emulateMedia({ colorScheme: theme });
    for (const fill of [true, false]) {
      await page
        .getByRole('button', { name: 'Действия с чатом' })
        .last()
        .click()
        .catch(() => {});
      await page.getByRole('menuitem', { name: 'Настройки чата' }).click();
      // Only the first round edits and closes. The second leaves the dialog open, so the
      // screenshot shows it with whatever the first round left behind.
      if (fill) {
        await page.getByLabel('Описание').fill('Длинный текст');
        await page.getByLabel('Название').fill('Иначе');
        await page.getByTitle('Закрыть').last().click();
        await expect(page.getByRole('dialog')).toHaveCount(0);
      }
    }
    await page.waitForTimeout(700);
    await page.screenshot({ path: `/tmp/look-${name}.png` });
  });
