import type { CDPSession } from '@playwright/test';
import { openChat } from './conversation.ts';
import type { Figure } from './figure.ts';

const CHATS = 50;

export const memory: Figure = {
  name: 'Память после 50 открытых и закрытых чатов',
  unit: 'МБ',
  aim: { times: 1.1 },
  floorName: 'до них',
  measure: async ({ page, context, chatNames }) => {
    await page.goto('/m');
    const session = await context.newCDPSession(page);
    const [first = '', ...others] = chatNames;
    const visit = async (name: string) => {
      await openChat(page, name);
      await page.keyboard.press('Escape');
      await page.getByText('Выберите чат').waitFor();
    };
    // Brings the code of the conversation.
    await visit(first);
    const before = await usedMegabytes(session);
    for (const name of others.slice(0, CHATS)) await visit(name);
    const after = await usedMegabytes(session);
    await session.detach();
    return { app: after, floor: before };
  },
};

async function usedMegabytes(session: CDPSession): Promise<number> {
  // What the first round frees may hold on to more.
  for (let round = 0; round < 3; round += 1) await session.send('HeapProfiler.collectGarbage');
  const { usedSize } = await session.send('Runtime.getHeapUsage');
  return usedSize / 1024 / 1024;
}
