/*
 * Checks, with one user on two devices, how shared settings travel and how a single session is
 * ended. The tests depend on their order: the second one ends the laptop's session, so a test that
 * needs the laptop must come before it.
 */
import { afterAll, beforeAll, expect, it } from 'vitest';
import { startTestService, type TestClient, type TestService } from '../testing/test-service.ts';

let service: TestService;
let phone: TestClient;
let laptop: TestClient;

beforeAll(async () => {
  service = await startTestService();
  phone = await service.join('anna');
  laptop = await service.connect(phone.userId);
});
afterAll(() => service.close());

it("replaces the blocks of settings that it gets, and shares folders with the user's other devices", async () => {
  await phone.call('PUT /settings', {
    theme: 'dark',
    extendedSettings: { largeEmoji: false, quickReactions: ['fire'] },
  });
  const chatFolders = [{ id: 'work', name: 'Работа', chatIds: [] }];
  // `theme` is left out here and must survive, while `extendedSettings` is replaced as a whole, so
  // `quickReactions` is gone from the result.
  const { settings } = await laptop.call('PUT /settings', { chatFolders, extendedSettings: { largeEmoji: true } });
  expect(settings).toEqual({
    theme: 'dark',
    chatFolders,
    extendedSettings: { largeEmoji: true },
  });
  expect(await phone.event('folders:update')).toEqual({ folders: chatFolders });
  // The device that made the change gets no event for it.
  expect(await laptop.heard('folders:update')).toEqual([]);
});

it('ends only the chosen session', async () => {
  const { sessions } = (await phone.call('GET /sessions')) as unknown as {
    sessions: { id: number; current: boolean }[];
  };
  expect(sessions.map((session) => session.current).sort()).toEqual([false, true]);
  const other = sessions.find((session) => !session.current);

  const stranger = await service.join('igor');
  // The session of another user gives the same 404 as one that does not exist.
  await expect(stranger.call(`DELETE /sessions/${other?.id}`)).rejects.toMatchObject({ status: 404 });
  await phone.call(`DELETE /sessions/${other?.id}`);
  await laptop.event('session:ended');
  expect((await laptop.fetch('GET /me')).status).toBe(401);
  expect((await phone.fetch('GET /me')).status).toBe(200);
});
