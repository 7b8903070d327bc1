/*
 * Checks which outside pictures the download route passes on. A request goes from the test to the
 * real service, whose fetchOutside is replaced, and from there to a local server that answers for
 * the outside host. The previews stored before the tests decide which addresses are allowed.
 */
import { createServer, get, type IncomingMessage } from 'node:http';
import type { AddressInfo } from 'node:net';
import { afterAll, beforeAll, expect, it, vi } from 'vitest';
import type { FetchOptions } from '../http/fetch-outside.ts';
import { linkPreviews } from '../messages/link-previews.ts';
import { startTestService, type TestService } from '../testing/test-service.ts';

/** Plays all hosts outside. */
const outside = createServer((request, response) => {
  // The page has a name like a picture but is sent as HTML, so only its content type can give it
  // away.
  const isPicture = request.url !== '/page.png';
  response.setHeader('Content-Type', isPicture ? 'image/png' : 'text/html');
  response.write('пиксели');
  if (request.url === '/endless.png') for (let part = 0; part < 11; part += 1) response.write(Buffer.alloc(1024 ** 2));
  response.end();
});

// Vitest moves this call above the imports. That works because the replacement reads the server
// only when fetchOutside is called.
vi.mock('../http/fetch-outside.ts', async (importOriginal) => ({
  ...(await importOriginal<object>()),
  fetchOutside: (address: string, { admit }: FetchOptions) => {
    const url = new URL(address);
    // The check of the caller has to run here too, since it can refuse an address by throwing.
    admit?.(url);
    const { port } = outside.address() as AddressInfo;
    return new Promise<IncomingMessage>((resolve) => get(`http://127.0.0.1:${port}${url.pathname}`, resolve));
  },
}));

let service: TestService;

beforeAll(async () => {
  service = await startTestService();
  await new Promise<void>((resolve) => outside.listen(0, '127.0.0.1', resolve));
  // The name "other" is left out, so its address belongs to no preview.
  for (const name of ['plan', 'page', 'endless']) {
    const preview = { title: name, image: `https://olha.example/${name}.png` };
    linkPreviews(service.service).set(`https://olha.example/${name}`, { preview, until: 0 });
  }
});
afterAll(async () => {
  outside.close();
  await service.close();
});

const download = (name: string) =>
  fetch(`${service.url}/api/download?name=a.png&url=${encodeURIComponent(`https://olha.example/${name}.png`)}`);

it('the picture of a linked page is available through the proxy, but no other file of its host', async () => {
  const picture = await download('plan');
  expect([picture.status, picture.headers.get('content-type'), await picture.text()]).toEqual([
    200,
    'image/png',
    'пиксели',
  ]);
  expect(picture.headers.get('content-disposition')).toMatch(/^attachment/);
  expect((await download('other')).status).toBe(403);
  expect((await download('page')).status).toBe(403);
  // The size shows only while the body arrives, so reading the blob is part of the expectation.
  await expect(download('endless').then((answer) => answer.blob())).rejects.toThrow();
});
