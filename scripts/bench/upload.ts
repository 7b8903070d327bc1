/*
 * Sends one large file with curl and then through the app, and reports the time and the extra
 * memory of the page. The first figure to be measured starts the work, and the second waits for
 * its promise. The two transfers run one after the other, so they do not compete for the machine.
 */
import { execFile } from 'node:child_process';
import { mkdtempSync, rmSync, truncateSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { promisify } from 'node:util';
import type { CDPSession } from '@playwright/test';
import { openChat } from './conversation.ts';
import type { Figure, Measurement } from './figure.ts';
import type { Scene } from './scene.ts';

const SIZE = 2 * 1024 ** 3;
const LOOK_EVERY_MS = 500;

export const uploadTime: Figure = {
  name: 'Файл в 2 ГБ до собеседника',
  unit: 'с',
  aim: { times: 2 },
  floorName: 'curl с тем же файлом',
  measure: async (scene) => (await uploadOnce(scene)).time,
};

export const uploadMemory: Figure = {
  name: 'Память сверх обычной при его отправке',
  unit: 'МБ',
  aim: { most: 100 },
  measure: async (scene) => (await uploadOnce(scene)).memory,
};

interface Upload {
  time: Measurement;
  memory: Measurement;
}

/**
 * Holds the promise, not the result, so a call during the upload joins it. A failure stays here
 * too and reaches both figures.
 */
let upload: Promise<Upload> | undefined;

/** Both figures use the same upload. */
const uploadOnce = (scene: Scene) => (upload ??= measureUpload(scene));

async function measureUpload(scene: Scene): Promise<Upload> {
  const folder = mkdtempSync(join(tmpdir(), 'tavo-bench-'));
  const path = join(folder, 'Съёмка.bin');
  // Only the length of the file is set, so this takes no time.
  writeFileSync(path, '');
  truncateSync(path, SIZE);
  try {
    const floor = await sendByCurl(scene, path);
    const { seconds, megabytes } = await sendByApp(scene, path);
    return { time: { app: seconds, floor }, memory: { app: megabytes } };
  } finally {
    rmSync(folder, { recursive: true });
  }
}

async function sendByApp({ page, context, longChat }: Scene, path: string) {
  await page.goto('/m');
  await openChat(page, longChat.name);
  const session = await context.newCDPSession(page);
  await page.getByRole('button', { name: 'Прикрепить' }).click();
  await page.locator('input[type=file]').last().setInputFiles(path);
  // Taken after the file is chosen, so only the growth during sending counts.
  const before = await usedBytes(session);
  const startedAt = Date.now();
  await page.getByRole('button', { name: 'Отправить', exact: true }).click();

  const unsent = page.getByRole('button', { name: 'Отменить отправку сообщения' });
  // Without this wait, the loop could end before the button has appeared.
  await unsent.waitFor();
  let most = before;
  // The visible button means that the message is still unsent. The end is noticed up to about half
  // a second late.
  while (await unsent.isVisible()) {
    most = Math.max(most, await usedBytes(session));
    await page.waitForTimeout(LOOK_EVERY_MS);
  }
  const seconds = (Date.now() - startedAt) / 1000;
  await session.detach();
  return { seconds, megabytes: (most - before) / 1024 / 1024 };
}

async function sendByCurl({ service, login }: Scene, path: string): Promise<number> {
  const token = await service.signIn(login);
  const startedAt = Date.now();
  // The empty `Expect:` keeps curl from asking the server for consent before the body, which could
  // cost a wait.
  const headers = ['-H', `Authorization: Bearer ${token}`, '-H', 'Expect:'];
  // `-f` turns an HTTP error into a failed command, so a refused upload does not count as a time.
  await promisify(execFile)('curl', ['-sf', ...headers, '-F', `files=@${path}`, `${service.url}/v2/chat/upload`]);
  return (Date.now() - startedAt) / 1000;
}

/** The memory of the page: scripts, document and buffers. */
async function usedBytes(session: CDPSession): Promise<number> {
  const usage = (await session.send('Runtime.getHeapUsage')) as unknown as Record<string, number>;
  return ['usedSize', 'embedderHeapUsedSize', 'backingStorageSize'].reduce((sum, part) => sum + (usage[part] ?? 0), 0);
}
