/** Helpers for writing, finding and reading the messages of the open chat. */

import type { Locator, Page } from '@playwright/test';
import type { ServiceControl } from '../support/service-control.ts';

export const log = (page: Page): Locator => page.getByRole('log', { name: 'Сообщения' });
/** The messages of people. A new chat begins with a message of the service. */
export const rows = (page: Page) => log(page).getByRole('article').filter({ hasNotText: 'Системное сообщение' });
export const composer = (page: Page) => page.getByRole('textbox', { name: 'Сообщение' });
export const record = (page: Page, number: number) => rows(page).filter({ hasText: `Запись ${number}.` });

/** The numbers of the loaded records, in their order on screen. */
export const numbersOf = (page: Page) =>
  rows(page).evaluateAll((all) => all.map((row) => Number(/Запись (\d+)\./.exec(row.textContent ?? '')?.[1])));

/** Creates a group of two people without messages. */
export async function openGroup(service: ServiceControl, [owner, member]: [string, string]): Promise<string> {
  const { data } = await service.as(member, 'GET /me');
  const memberIds = [(data as { user: { id: number } }).user.id];
  const { chat } = await service.as(owner, 'POST /chats/group', { title: `Журнал ${Date.now()}`, memberIds });
  return String((chat as { id: number }).id);
}

/** Creates a topic in a group of Anna's and returns its id. */
export async function createTopic(service: ServiceControl, chatId: string, title: string): Promise<number> {
  const { topic } = await service.as('anna', `POST /chats/${chatId}/topics`, { title, color: '#00A500' });
  return (topic as { id: number }).id;
}

/** Writes messages "Запись 1." and so on. Returns their ids by number. */
export async function writeRecords(
  service: ServiceControl,
  login: string,
  chatId: string,
  [first, last]: [number, number],
  bodyOf: (number: number) => object = evenRecord,
): Promise<Map<number, number>> {
  const ids = new Map<number, number>();
  for (let number = first; number <= last; number += 1) {
    const { message } = await service.as(login, `POST /chats/${chatId}/messages`, bodyOf(number));
    ids.set(number, (message as { id: number }).id);
  }
  return ids;
}

const evenRecord = (number: number) => ({ body: `Запись ${number}.${' И ещё немного слов.'.repeat(number % 9)}` });

/** Messages of very different heights: one line, sixty lines, code, a link with its card, an album. */
export function mixedRecord(number: number): object {
  const body = `Запись ${number}.`;
  const lines = (count: number) => Array.from({ length: count }, (_, line) => `строка ${line + 1}`).join('\n');
  const kinds = [
    { body },
    { body: `${body}\n${lines(60)}` },
    { body: `${body}\n\`\`\`js\n${lines(25)}\n\`\`\`` },
    { body: `${body} https://chat.example/pages/${number}` },
    { body, attachments: Array.from({ length: 8 }, (_, file) => ({ kind: 'photo', url: `/media/none-${file}.jpg` })) },
    { body: `${body} И ещё.` },
  ];
  return kinds[number % kinds.length] ?? {};
}

/** The distance of a record from the top of the list, and its height. Waits until nothing moves. */
export async function placeOf(page: Page, number: number): Promise<{ top: number; height: number; room: number }> {
  return record(page, number).evaluate(async (row) => {
    const list = row.closest('[role=log]')?.parentElement;
    if (!list) throw new Error('No list');
    const measure = () => {
      const { top, height } = row.getBoundingClientRect();
      return { top: top - list.getBoundingClientRect().top, height, room: list.clientHeight };
    };
    let place = measure();
    for (let still = 0; still < 20; still += 1) {
      await new Promise(requestAnimationFrame);
      const now = measure();
      if (now.top !== place.top || now.height !== place.height) still = 0;
      place = now;
    }
    return place;
  });
}

/** Scrolls in steps; a negative length scrolls up. Returns how far messages have moved on their own. */
export function read(page: Page, steps: number, length: number): Promise<number> {
  return log(page).evaluate(
    async (content, [count, by]) => {
      const list = content.parentElement;
      if (!list) throw new Error('No list');
      const painted = () => new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)));
      const { top, bottom } = list.getBoundingClientRect();
      const onScreen = (row: Element) =>
        row.getBoundingClientRect().bottom > top && row.getBoundingClientRect().top < bottom;
      let moved = 0;
      for (let step = 0; step < count; step += 1) {
        const visible = [...list.querySelectorAll('[role=article]')].filter(onScreen);
        const row = visible[Math.floor(visible.length / 2)];
        if (!row) throw new Error('Nothing to read');
        const placeBefore = list.scrollTop;
        const expected = row.getBoundingClientRect().top;
        list.scrollTop += by;
        // A reader's scroll is told at once, but that of a script only with the next frame.
        list.dispatchEvent(new Event('scroll'));
        const own = list.scrollTop - placeBefore;
        for (let frame = 0; frame < 4; frame += 1) {
          await painted();
          moved = Math.max(moved, Math.abs(row.getBoundingClientRect().top + own - expected));
        }
      }
      return moved;
    },
    [steps, length] as const,
  );
}
