import { expect, test } from '../support/fixtures.ts';

test('without a network nobody is shown as online, and the presence returns with the network', async ({ openAs }) => {
  const [anna, lev] = await Promise.all([openAs('anna'), openAs('olshansky')]);
  await expect(anna.locator('.list-pane')).toBeVisible();
  await lev.locator('.list-pane').getByRole('group', { name: 'Анна Вересова', exact: true }).click();
  const presence = lev.getByText('в сети', { exact: true });
  const dots = lev.locator('[class*="online"]');
  await expect(presence).toBeVisible();
  await expect(dots.first()).toBeVisible();

  await lev.context().setOffline(true);
  await expect(lev.getByText('Нет сети', { exact: true }).first()).toBeVisible();
  await expect(presence).toHaveCount(0);
  await expect(dots).toHaveCount(0);
  await lev.context().setOffline(false);
  await expect(presence).toBeVisible();
});
