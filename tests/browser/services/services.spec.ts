/** The project's other services: how to get there, and whether they are available. */

import { expect, test } from '../support/fixtures.ts';

test('the status page shows which services answer, with and without the API, and leads back to the menu', async ({
  openAs,
  service,
}) => {
  const page = await openAs('marina');
  await page.getByRole('navigation').getByRole('button', { name: 'Меню' }).click();
  await page.getByRole('button', { name: 'Сервисы' }).last().click();
  const menu = page.getByRole('dialog', { name: 'Сервисы' });

  // The wait for the new tab starts together with the click. If it began afterwards, the tab could
  // already be open and its event missed.
  const [other] = await Promise.all([
    page.context().waitForEvent('page'),
    menu.getByRole('button', { name: 'Pellix' }).click(),
  ]);
  await expect(other.getByRole('heading', { name: 'Pellix' })).toBeVisible();
  await other.close();
  await expect(menu).toHaveCount(0);

  // Without the API, the page checks the services itself.
  await service.disturb({ path: '^/availability/', times: 100, status: 503 });
  // The two faults differ on purpose: here a service answers with a bad status, while the next
  // route gives no answer at all. The monitor must tell them apart as '502' and a network error,
  // and 11 - 2 leaves 9 available.
  await page.route(/\/services\/cloud/, (route) => route.fulfill({ status: 502, body: '' }));
  await page.route(/\/services\/forms/, (route) => route.abort());
  await page.getByRole('navigation').getByRole('button', { name: 'Меню' }).click();
  await page.getByRole('button', { name: 'Сервисы' }).last().click();
  await menu.getByRole('button', { name: 'Таво.Доступность' }).click();
  const monitor = page.getByRole('dialog', { name: 'Таво.Доступность' });
  await expect(monitor.getByText('9 из 11 сервисов доступны')).toBeVisible();
  await expect(monitor.getByText('502', { exact: true })).toBeVisible();
  await expect(monitor.getByText('Ошибка сети')).toBeVisible();

  await service.calm();
  // The two page routes are still in place, so the page's own checks would again find 9. The full
  // 11 has to come from the API, which answers again.
  await monitor.getByRole('button', { name: 'Проверить снова' }).click();
  await expect(monitor.getByText('11 из 11 сервисов доступны')).toBeVisible();
  // Being offline must be reported as a fault of the device, not as a failure of all services.
  await page.context().setOffline(true);
  await expect(monitor.getByText('На устройстве нет подключения к сети')).toBeVisible();
  await page.context().setOffline(false);
  await monitor.getByRole('button', { name: 'Закрыть' }).click();
  await expect(menu).toBeVisible();
});
