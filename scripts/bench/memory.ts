import type { CDPSession } from '@playwright/test';
import { openChat } from './conversation.ts';
import type { Figure } from './figure.ts';

const CHATS = 50;
/** Before the measurement, these chats are opened several times, so that the browser has compiled the code. */
const CHATS_BEFORE = 20;
const VISITS_BEFORE = 3;

export const memory: Figure = {
  name: 'Память после 50 открытых и закрытых чатов',
  unit: 'МБ',
  aim: { times: 1.1 },
  floorName: 'до них',
  measure: async ({ page, context, chatNames }) => {
    await page.goto('/m');
    const session = await context.newCDPSession(page);
    const visit = async (names: string[]) => {
      for (const name of names) {
        await openChat(page, name);
        // A chat listens to the keyboard only a moment after it is painted.
        await page.locator('textarea:focus').waitFor();
        await page.keyboard.press('Escape');
        await page.getByText('Выберите чат').waitFor();
      }
    };
    for (let round = 0; round < VISITS_BEFORE; round += 1) await visit(chatNames.slice(0, CHATS_BEFORE));
    const before = await usedMegabytes(session);
    await visit(chatNames.slice(CHATS_BEFORE, CHATS_BEFORE + CHATS));
    const after = await usedMegabytes(session);
    await session.detach();
    return { app: after, floor: before };
  },
};

async function usedMegabytes(session: CDPSession): Promise<number> {
  // The browser frees unused code only after several rounds.
  for (let round = 0; round < 10; round += 1) await session.send('HeapProfiler.collectGarbage');
  const { usedSize } = await session.send('Runtime.getHeapUsage');
  return usedSize / 1024 / 1024;
}
