/** The parts of the app that many tests press and read. */

import { expect, type Page } from '@playwright/test';

export const app = (page: Page) => page.locator('.app-root');
export const button = (page: Page, name: string | RegExp) => page.getByRole('button', { name, exact: true });

/** The list of chats or, in the settings, of their sections. */
export const list = (page: Page) => page.locator('.list-pane');
/** A chat in the list. */
export const row = (page: Page, name: string) => list(page).getByRole('group', { name, exact: true });

/** The field for the next message. */
export const editor = (page: Page) => page.getByRole('textbox', { name: 'Сообщение' });
/** The messages with a text. */
export const article = (page: Page, text: string) => page.getByRole('article').filter({ hasText: text });

export async function openChat(page: Page, name: string): Promise<void> {
  await row(page, name).click();
  await expect(editor(page)).toBeVisible();
}

/** Opens a section of the settings. By its address, users who have set up their interface would get to their chats. */
export async function openSection(page: Page, section: string): Promise<void> {
  await expect(app(page)).toBeVisible();
  await page.evaluate(
    (id) => dispatchEvent(new CustomEvent('chat-open-section', { detail: { section: id } })),
    section,
  );
}
