import { setTimeout as pause } from 'node:timers/promises';
import { watchDrawnItems } from '../../tests/browser/support/drawn-items.ts';
import { openChat } from './conversation.ts';
import type { Figure } from './figure.ts';

/** The time for late changes, such as read marks, after a chat has opened or a message has arrived. */
const SETTLE_MS = 2000;

/** The parts that must not render again: list rows, whose keys are numbers, and the header and footer. */
const PARTS = /^(\d+|header|footer)$/;

export const redrawn: Figure = {
  name: 'Входящее сообщение рисует заново',
  unit: 'лишних частей',
  aim: { most: 0 },
  measure: async ({ context, service, longChat }) => {
    const page = await context.newPage();
    const takeDrawn = await watchDrawnItems(page);
    await page.goto('/m');
    await openChat(page, longChat.name);
    await pause(SETTLE_MS);
    await takeDrawn();

    const text = 'Это сообщение только что пришло';
    const path = `/chats/${longChat.id}/messages`;
    await service.as(longChat.peerLogin, `POST ${path}`, { body: text });
    const message = page.locator('[data-msg-id]', { hasText: text });
    const id = await message.getAttribute('data-msg-id');
    await pause(SETTLE_MS);
    const drawn = new Set((await takeDrawn()).filter((name) => PARTS.test(name)));
    await page.close();
    const others = [...drawn].filter((name) => name !== id && name !== String(longChat.id));
    if (others.length > 0) console.log('Лишние части:', others.join(', '));
    return { app: others.length };
  },
};
