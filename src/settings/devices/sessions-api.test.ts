/*
 * Tests the session requests against a mocked API client, socket and global fetch, so nothing
 * reaches a network. The mocks are shared by all tests, and `lookups` records the location
 * requests separately from the calls to the client.
 */
import { beforeEach, expect, it, vi } from 'vitest';
import { fetchSessions, terminateSessionOf, terminateSessions } from './sessions-api';

/**
 * vi.mock is moved above the imports, so the client its factory uses must be created by
 * vi.hoisted.
 */
const client = vi.hoisted(() => ({ get: vi.fn(), delete: vi.fn() }));
vi.mock('../../core/api/api-client', () => ({ apiClient: client }));
vi.mock('../../core/connection/socket', () => ({ getSocket: () => ({ id: 'socket-1' }), updateSocketToken: vi.fn() }));

const lookups = vi.fn();

beforeEach(() => {
  client.delete.mockReset().mockResolvedValue({ data: {} });
  // A Response body can be read only once, so each call builds a new one.
  lookups
    .mockReset()
    .mockImplementation(async () =>
      Response.json({ data: { results: [{ result: { success: true, city: 'Приозерск', country: 'Россия' } }] } }),
    );
  // Passes on the URL alone, so the recorded calls can be compared without any fetch options.
  vi.stubGlobal('fetch', (url: string) => lookups(url));
});

it('requests the location of a public address once, and never that of a private address', async () => {
  const addresses = ['172.32.0.1', '172.32.0.1', '172.16.0.1', '::ffff:192.168.1.2', 'fd12::1', 'FE80::1', '::1', ''];
  client.get.mockResolvedValue({
    data: { sessions: addresses.map((ip, id) => ({ id, ip, userAgent: `Device ${id}` })) },
  });
  const [first] = await fetchSessions();
  await fetchSessions();
  expect(client.get).toHaveBeenCalledWith('/sessions', { params: { socketId: 'socket-1' } });
  expect(first).toMatchObject({ ip: '172.32.0.1', location: 'Приозерск, Россия' });
  expect(lookups.mock.calls).toEqual([['/api/ip/lookup/172.32.0.1']]);
});

it('ends the sessions of a device one after another, and stops at the first failure', async () => {
  client.delete.mockResolvedValueOnce({ data: {} }).mockRejectedValueOnce(new Error('Нет связи'));
  // The repeated 7 is sent once and NaN is skipped. The request for 5 fails, so 3 is never sent.
  await expect(terminateSessions([7, 7, Number.NaN, 5, 3])).rejects.toThrow('Нет связи');
  expect(client.delete.mock.calls.map(([path]) => path)).toEqual(['/sessions/7', '/sessions/5']);
});

it('ends the session of another account with the token of that account', async () => {
  // Only session 9 is current, so it is the one to be deleted.
  client.get.mockResolvedValue({ data: { sessions: [{ id: 4 }, { id: 9, current: true }] } });
  await terminateSessionOf('abc');
  const speaker = expect.objectContaining({ as: { token: 'abc' } });
  expect(client.get).toHaveBeenLastCalledWith('/sessions', speaker);
  expect(client.delete.mock.calls).toEqual([['/sessions/9', speaker]]);
});
