/*
 * Measures how quickly a typed letter and a sent message appear in a long chat. Each figure starts
 * with openField, which loads the page anew and leaves the focus in the message field, because the
 * keys go to whatever has the focus. The probe is started before each measured key and read after
 * it.
 */
import type { Page } from '@playwright/test';
import { loadMessages, openChat } from './conversation.ts';
import { type Figure, inTurns } from './figure.ts';
import { LOADED_MESSAGES, PLAIN_PAGE } from './plain-page.ts';
import type { Scene } from './scene.ts';

const KEYS = 100;
const SENDS = 5;

/**
 * More than the plain page contains, so the figure for this chat has no floor.
 */
const MANY_MESSAGES = 2000;

async function openField({ page, longChat }: Scene, path: string, messages = LOADED_MESSAGES): Promise<Page> {
  await page.goto(path);
  await openChat(page, longChat.name);
  await loadMessages(page, messages);
  await page.getByRole('textbox', { name: 'Сообщение' }).focus();
  return page;
}

export const typing: Figure = {
  name: 'Клавиша до буквы, 1000 сообщений в чате',
  unit: 'мс',
  aim: { most: 16 },
  measure: (scene) => {
    const type = async (path: string) => {
      const page = await openField(scene, path);
      const times: number[] = [];
      for (let key = 0; key < KEYS; key += 1) {
        // The probe must be ready before the key. Its result is awaited before the next key, so
        // each time belongs to one letter.
        await page.evaluate(() => window.probe.timeKey());
        await page.keyboard.press('o');
        times.push(await page.evaluate(() => window.probe.result()));
      }
      return times;
    };
    return inTurns(
      2,
      () => type('/m'),
      () => type(PLAIN_PAGE),
    );
  },
};

export const sending: Figure = {
  name: 'Enter до своего сообщения',
  unit: 'кадр',
  aim: { most: 1 },
  // Both parts use the same page, so the second may start only when the first is done.
  measure: async (scene) => ({
    app: await send(await openField(scene, '/m')),
    floor: await send(await openField(scene, PLAIN_PAGE)),
  }),
};

export const sendingInLongChat: Figure = {
  name: `Enter до своего сообщения, ${MANY_MESSAGES} сообщений в чате`,
  unit: 'кадр',
  aim: { most: 1 },
  measure: async (scene) => ({ app: await send(await openField(scene, '/m', MANY_MESSAGES)) }),
};

/** Returns the highest number of frames that a message needed to appear. */
async function send(page: Page): Promise<number> {
  const frames: number[] = [];
  for (let message = 0; message < SENDS; message += 1) {
    await page.keyboard.type(`Сообщение ${message}`);
    // Starts after the text is typed, so only the frames from Enter on count.
    await page.evaluate(() => window.probe.countFrames());
    await page.keyboard.press('Enter');
    frames.push(await page.evaluate(() => window.probe.result()));
  }
  return Math.max(...frames);
}
