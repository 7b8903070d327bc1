/*
 * Requests each address in the sticker catalog of a running service and expects a picture or
 * video, except in one pack, where each request must fail.
 */
import { afterAll, beforeAll, expect, it } from 'vitest';
import { type RunningService, startService } from '../server.ts';

let running: RunningService;

beforeAll(async () => {
  running = await startService({ port: 0, dataDir: null, distDir: 'none' });
});
afterAll(() => running.close());

it('contains all stickers of its packs, except for the missing pack', async () => {
  const { packs } = (await (await fetch(`${running.url}/api/stickers`)).json()) as {
    packs: { folderName: string; stickers: string[] }[];
  };
  // Includes the lost pack, which the service appends to those from `packs.json`.
  expect(packs).toHaveLength(12);
  for (const { folderName, stickers } of packs) {
    const isLost = folderName === 'propazha';
    for (const address of stickers) {
      const { ok, headers } = await fetch(running.url + address, { method: 'HEAD' });
      const isPicture = /^(?:image|video)\//.test(headers.get('content-type') ?? '');
      // Comparing the address too makes a failure name its sticker.
      expect([address, ok && isPicture && Number(headers.get('content-length')) > 0]).toEqual([address, !isLost]);
    }
  }
});
