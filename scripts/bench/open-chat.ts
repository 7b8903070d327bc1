import { openChat } from './conversation.ts';
import { type Figure, inTurns } from './figure.ts';
import { PLAIN_PAGE, quietChats } from './plain-page.ts';

export const openingChat: Figure = {
  name: 'Нажатие на чат до его 50 сообщений',
  unit: 'мс',
  aim: { times: 2.5 },
  measure: (scene) => {
    const { page } = scene;
    /** A new page has none of the messages in its memory, only on the device. */
    const openAll = async (path: string) => {
      await page.goto(path);
      const times: number[] = [];
      for (const name of quietChats(scene)) times.push(await openChat(page, name));
      // The first one also brings the code of the conversation.
      return times.slice(1);
    };
    return inTurns(
      8,
      () => openAll('/m'),
      () => openAll(PLAIN_PAGE),
    );
  },
};
