import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { loadMessages, openChat } from './conversation.ts';
import { bundlePageScript, type Scene } from './scene.ts';

export const PLAIN_PAGE = '/plain.html';

/** Chats so far down the list that their messages load only when they are opened. */
export const quietChats = ({ chatNames }: Scene): string[] => chatNames.slice(40, 52);

/** The number of messages of the long chat on the plain page. */
export const LOADED_MESSAGES = 1000;

/**
 * Creates a page without a framework beside the app. It shows the same rows with the same styles. For this, the app
 * opens the chats, so that the caches of both pages contain the messages.
 */
export async function makePlainPage(scene: Scene): Promise<void> {
  const { page, siteDir, longChat } = scene;
  await page.goto('/m');
  await page.evaluate(await bundlePageScript('copy-page'));
  await page.evaluate(() => window.probe.result());
  const list = await page.evaluate(() => window.copyPage.list());
  const copyChat = (name: string) => page.evaluate((chat) => window.copyPage.chat(chat), name);

  for (const name of quietChats(scene)) {
    await openChat(page, name);
    await copyChat(name);
  }
  await openChat(page, longChat.name);
  await loadMessages(page, LOADED_MESSAGES);
  const conversation = await copyChat(longChat.name);
  const lateStyles = await page.evaluate(() => window.copyPage.lateStyles());

  const script = await bundlePageScript('plain-page');
  const rest = `<template>${conversation}</template><template>${lateStyles}</template><script>${script}</script>`;
  writeFileSync(
    join(siteDir, PLAIN_PAGE),
    list.replace('</body>', () => `${rest}</body>`),
  );
}
