/*
 * Runs `createOnce` with made-up chats, where the `create` of each attempt sets its outcome. The
 * first test goes through lost answers, a refusal and an expired attempt in one sequence; the
 * second covers attempts that overlap. The module remembers attempts between calls, so the steps
 * depend on their order.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { ApiError } from './api-errors';
import { createOnce } from './create-once';

const LOST = new Error('Socket disconnected');

beforeEach(() => void vi.useFakeTimers());

test('a thing is not made twice when the first answer got lost', async () => {
  const chats = ['1'];
  const attempt = (create: (known: string[]) => Promise<string>) => {
    const find = vi.fn(async (known: string[]) => chats.find((id) => !known.includes(id)));
    // `known` is copied here, before `create` can add to `chats`.
    return { find, result: createOnce({ wish: ['group', 'Поход'], known: [...chats], find, create }) };
  };

  await expect(attempt(() => Promise.reject(LOST)).result).rejects.toBe(LOST);
  // The first attempt made nothing. The second one makes a chat, but its answer gets lost too.
  const second = attempt(() => {
    chats.push('2');
    return Promise.reject(LOST);
  });
  await expect(second.result).rejects.toBe(LOST);
  expect(second.find).toHaveBeenCalledOnce();

  const create = vi.fn(async () => '3');
  // This attempt passes `['1', '2']` as known, but `find` gets `['1']`, kept since the first lost
  // answer, and so recognises '2' as new.
  expect(await attempt(create).result).toBe('2');
  expect(create).not.toHaveBeenCalled();
  // From here on, the same wish asks for a new thing. A refusal counts as an answer.
  const refusal = new ApiError('Этот логин уже занят', 409);
  await expect(attempt(() => Promise.reject(refusal)).result).rejects.toBe(refusal);
  const last = attempt(create);
  expect(await last.result).toBe('3');
  expect(last.find).not.toHaveBeenCalled();

  await expect(attempt(() => Promise.reject(LOST)).result).rejects.toBe(LOST);
  vi.advanceTimersByTime(600_000);
  // The lost attempt is too old by now, so '4' is not looked for and a new thing is made.
  chats.push('4');
  expect(await attempt(create).result).toBe('3');
});

test('whoever asks again during an attempt gets its answer, and afterwards a new thing', async () => {
  const create = vi.fn<() => Promise<string>>();
  const attempt = (title: string) =>
    createOnce({ wish: ['group', title], known: null, find: async () => undefined, create });
  create.mockResolvedValueOnce('1').mockResolvedValueOnce('2').mockRejectedValueOnce(LOST).mockResolvedValueOnce('3');
  expect(await Promise.all([attempt('Двор'), attempt('Двор'), attempt('Дача')])).toEqual(['1', '1', '2']);
  // Both calls share one attempt, so a single rejection reaches both and uses up one queued
  // result.
  const both = await Promise.allSettled([attempt('Двор'), attempt('Двор')]);
  expect(both).toEqual(both.map(() => ({ status: 'rejected', reason: LOST })));
  expect(await attempt('Двор')).toBe('3');
});
