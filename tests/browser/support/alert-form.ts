/*
 * Reaches the alert dialog through the profile of the user with the given login, and returns it
 * with its send button still unpressed.
 */
import type { Page } from '@playwright/test';
import type { ServiceControl } from './service-control.ts';

/** Opens the form with which a user calls another one for help. */
export async function openAlertForm(page: Page, service: ServiceControl, login: string) {
  const id = await service.idOf(login);
  // An event is lost if nobody listens yet, so the app must have drawn its chats first.
  await page.locator('.list-pane').getByRole('heading', { name: 'Чаты' }).waitFor();
  await page.evaluate((userId) => {
    window.dispatchEvent(new CustomEvent('chat-open-profile', { detail: { userId } }));
  }, id);
  await page.getByRole('button', { name: /^Отправить тревогу: / }).click();
  const form = page.getByRole('dialog', { name: 'Аварийная тревога' });
  return { form, send: form.getByRole('button', { name: 'Отправить тревогу' }) };
}
