/*
 * Checks that a message is already on disk when its call has been answered, by starting a second
 * service from a copy of the first one's data folder.
 */
import { cpSync, mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, expect, test } from 'vitest';
import { startService } from '../server.ts';
import { addUser, TestClient } from '../testing/test-service.ts';

const folder = mkdtempSync(join(tmpdir(), 'tavo-state-'));
afterEach(() => rmSync(folder, { recursive: true }));

test('a confirmed message survives when the service is killed', async () => {
  // Port 0 lets the system pick a free port for each start.
  const start = (dataDir: string) => startService({ port: 0, dataDir, distDir: 'none', demo: false });
  const first = await start(join(folder, 'data'));
  const userId = addUser(first.service, 'anna');
  const anna = new TestClient(first.url, userId, first.service.sessions.start(userId).token);
  await anna.opened();
  const { chat } = await anna.call('POST /chats/saved');
  await anna.call(`POST /chats/${chat.id}/messages`, { body: 'Код от подъезда', clientId: 'pending-1' });
  // After a kill, only the current content of the disk would be left.
  cpSync(join(folder, 'data'), join(folder, 'left'), { recursive: true });
  // The first service stops only after the copy, so nothing that it writes while closing can reach
  // `left`.
  anna.socket.disconnect();
  await first.close();

  const second = await start(join(folder, 'left'));
  // The chat id from the first service still fits, because the snapshot keeps rows with their ids.
  expect(second.service.chats.history(chat.id).map(({ body }) => body)).toEqual(['Код от подъезда']);
  await second.close();
});
