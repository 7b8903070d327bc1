/*
 * Checks which loaded messages are read again after an absence, and what an answer or a failure
 * does to later questions. The open helper supplies a small service that records each id it is
 * asked for, and look returns the ids asked during one refresh.
 */
import { expect, test } from 'vitest';
import { ApiError } from '../../core/api/api-errors';
import type { Message } from '../../core/records/message';
import { createOutdatedMessages } from './outdated-messages';

const messages = (from: number, to: number) =>
  Array.from({ length: to - from + 1 }, (_, index) => ({ id: String(from + index) }) as Message);

/** Messages 1 to 100 are loaded. The service answers with 41 messages, but has lost those in `deleted`. */
function open({ deleted = [] as string[], failure = undefined as number | undefined } = {}) {
  let loaded = messages(1, 100);
  const asked: string[] = [];
  const outdated = createOutdatedMessages({
    messages: () => loaded,
    loadAround: async (id) => {
      asked.push(id);
      if (deleted.includes(id)) throw new ApiError('Сообщение не найдено', 404);
      if (failure) throw new ApiError('Нет', failure);
      return { messages: messages(Number(id) - 20, Number(id) + 20), prevCursor: null };
    },
    show: () => {},
    remove: (id) => (loaded = loaded.filter((message) => message.id !== id)),
  });
  const look = async (...ids: number[]) => {
    await outdated.refresh(() => ids.map(String));
    // Emptying the record keeps the questions of one look out of the next.
    return asked.splice(0);
  };
  return { ...outdated, look };
}

test('after an absence, only messages near the reader are read again, once and after the newest page', async () => {
  const { look, noteRead, doubtAll } = open();
  expect(await look(50)).toEqual([]);
  noteRead(messages(81, 100), { isNewest: true });
  // The newest page covers 81 and later, so 90 and 85 need nothing. Asking for 50 brings 30 to 70,
  // which covers 51, 70 and 30, but not 71.
  expect([await look(90, 85), await look(50, 51), await look(51, 70, 30), await look(71)]).toEqual([
    [],
    ['50'],
    [],
    ['71'],
  ]);
  doubtAll();
  noteRead(messages(81, 100), { isNewest: true });
  expect(await look(50)).toEqual(['50']);
});

test('an answer from before another absence does not count', async () => {
  const { look, noteRead, doubtAll } = open();
  noteRead(messages(81, 100), { isNewest: true });
  // Not awaited, so that doubtAll comes while the request is under way. Its answer is then
  // dropped, and 50 must be asked for again.
  const early = look(50);
  doubtAll();
  await early;
  noteRead(messages(81, 100), { isNewest: true });
  expect(await look(50)).toEqual(['50']);
});

test('a deleted message goes, a refusal ends the questions, and trouble does not', async () => {
  const gone = open({ deleted: ['50'] });
  const refused = open({ failure: 403 });
  const troubled = open({ failure: 503 });
  for (const { noteRead } of [gone, refused, troubled]) noteRead(messages(81, 100), { isNewest: true });
  // The 404 removes 50 from the loaded messages, so the second look goes on to 51. After the 403
  // everything counts as read, while the 503 notes nothing and 50 is tried again.
  expect([await gone.look(50, 51), await gone.look(50, 51)]).toEqual([['50'], ['51']]);
  expect([await refused.look(50), await refused.look(20)]).toEqual([['50'], []]);
  expect([await troubled.look(50), await troubled.look(50)]).toEqual([['50'], ['50']]);
});
