/*
 * Runs page navigations through the fetch handler with the network cut off and checks the text of
 * the answer for different outcomes of the preload.
 */
import { expect, test, vi } from 'vitest';
import { handleFetch } from './fetch-handler';

const lost = () => Promise.reject(new TypeError('no network'));

test.each([
  ['the browser tells a failed preload by an answer', () => Promise.resolve(Response.error()), 'Нет соединения'],
  ['the preload fails', lost, 'Нет соединения'],
  ['there is no preload', () => Promise.resolve(undefined), 'Нет соединения'],
  ['the service answers', () => Promise.resolve(new Response('Чаты')), 'Чаты'],
])('a page opens or says why not when %s', async (_case, preload, text) => {
  vi.stubGlobal('fetch', lost);
  let reply = Promise.resolve(new Response());
  const respondWith = (answer: Promise<Response>) => void (reply = answer);
  const request = { method: 'GET', mode: 'navigate' } as Request;
  // `respondWith` has stored the answer by the time this call returns, so `reply` can be awaited
  // next.
  handleFetch({ request, preloadResponse: preload(), respondWith } as never);
  expect(await (await reply).text()).toContain(text);
});
