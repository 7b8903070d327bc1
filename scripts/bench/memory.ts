import type { CDPSession } from '@playwright/test';
import { openChat } from './conversation.ts';
import type { Figure } from './figure.ts';

const CHATS = 50;
/** First the code has to be compiled, and as many chats be in memory as always are. */
const CHATS_BEFORE = 20;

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
        await page.keyboard.press('Escape');
        await page.getByText('Выберите чат').waitFor();
      }
      return usedMegabytes(session);
    };
    const before = await visit(chatNames.slice(0, CHATS_BEFORE));
    const after = await visit(chatNames.slice(CHATS_BEFORE, CHATS_BEFORE + CHATS));
    await session.detach();
    return { app: after, floor: before };
  },
};

async function usedMegabytes(session: CDPSession): Promise<number> {
  // Code that has not run for a while is only let go of after some rounds.
  for (let round = 0; round < 10; round += 1) await session.send('HeapProfiler.collectGarbage');
  const { usedSize } = await session.send('Runtime.getHeapUsage');
  return usedSize / 1024 / 1024;
}
