import { openChat } from './conversation.ts';
import { type Figure, inTurns } from './figure.ts';
import { PLAIN_PAGE, quietChats } from './plain-page.ts';

export const openingChat: Figure = {
  name: 'Нажатие на чат до его 50 сообщений',
  unit: 'мс',
  aim: { times: 2 },
  measure: (scene) => {
    const { page } = scene;
    /** A new page has the messages only on the device, not in memory. It first finishes its own start. */
    const openAll = async (path: string) => {
      await page.goto(path, { waitUntil: 'networkidle' });
      const times: number[] = [];
      for (const name of quietChats(scene)) times.push(await openChat(page, name));
      // The first opening also loads the code of the conversation.
      return times.slice(1);
    };
    return inTurns(
      8,
      () => openAll('/m'),
      () => openAll(PLAIN_PAGE),
    );
  },
};
