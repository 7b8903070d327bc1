/*
 * Checks how replies about people, bots and chats are read, how a handle enters a path, and when
 * requests are shared, all against a mocked `socketApiRequest`.
 */
import { expect, test, vi } from 'vitest';
import { readPeerRecord, resolveHandle, transformSearchResults } from './people-api';
import { socketApiRequest } from './socket-request';

vi.mock('./socket-request', () => ({ socketApiRequest: vi.fn() }));
const request = vi.mocked(socketApiRequest);

test('people, chats and bots are found in one shape', () => {
  const found = transformSearchResults({
    users: [
      { id: 3, username: 'Анна', login: 'anna', verified: false, isVerified: true },
      {
        id: 9,
        type: 'channel',
        name: 'Озёра',
        handle: 'ozera',
        visibility: 'public',
        verified: false,
        isVerified: true,
      },
      { id: 4, type: 'bot', login: 'pogoda', chatId: 12, visibility: 'private', ownerAccess: true, enabled: false },
    ],
  });
  // A person is verified if either field says so, while for a channel `verified: false` wins over
  // `isVerified`. The private bot has no `privateAccess` because its owner is asking.
  expect(found).toMatchObject([
    { id: '3', kind: 'user', name: 'Анна', username: 'anna', verified: true },
    { id: '9', kind: 'channel', chatId: '9', username: 'ozera', privateAccess: false, verified: false },
    { id: '4', kind: 'bot', name: 'pogoda', chatId: '12', privateAccess: false, enabled: false },
  ]);
  expect([{}, null, '<html>'].flatMap(transformSearchResults)).toEqual([]);
});

test('a handle from an address cannot lead the request elsewhere', async () => {
  request.mockResolvedValue({ resolved: { kind: 'user', userId: 3 } });
  expect(await resolveHandle('../me?x=1')).toMatchObject({ resolved: { kind: 'user', userId: '3' }, chat: null });
  // Encoded slashes and question marks keep the handle a single path segment, so `../me` cannot
  // climb out of `/handles/`.
  expect(request.mock.calls[0]?.[0].path).toBe('/handles/..%2Fme%3Fx%3D1');
});

test('callers who ask for a person at the same moment share one request', async () => {
  // The previous test used the same mock, so its calls are cleared before counting.
  request.mockClear().mockResolvedValue({ user: { id: 3 } });
  expect(await Promise.all([readPeerRecord('3'), readPeerRecord('3')])).toEqual([{ id: 3 }, { id: 3 }]);
  expect(request).toHaveBeenCalledOnce();
  // The shared request is forgotten once it settles, so a later caller gets fresh data through a
  // second request.
  await readPeerRecord('3');
  expect(request).toHaveBeenCalledTimes(2);
});
