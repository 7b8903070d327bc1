import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { loadMessages, openChat } from './conversation.ts';
import { bundlePageScript, type Scene } from './scene.ts';

export const PLAIN_PAGE = '/plain.html';

/** Chats so far down the list that nothing loads their messages before somebody opens them. */
export const quietChats = ({ chatNames }: Scene): string[] => chatNames.slice(40, 52);

/** How many messages of the long chat the plain page has. */
export const LOADED_MESSAGES = 1000;

/**
 * Puts a page without any framework beside the app. It draws the same rows as the app does, with the same styles. The
 * app opens the chats for that, so that afterwards their messages are in the caches of both.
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

  const script = await bundlePageScript('plain-page');
  const rest = `<template>${conversation}</template><script>${script}</script>`;
  writeFileSync(
    join(siteDir, PLAIN_PAGE),
    list.replace('</body>', () => `${rest}</body>`),
  );
}
