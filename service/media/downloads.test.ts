/*
 * Checks the download proxy and the page previews against a running test service, plus two pure
 * functions without the network. A second local server plays the forbidden target: it would answer
 * any request, so a refusal must come from the service itself. Both servers start before the first
 * test and close after the last.
 */
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { afterAll, beforeAll, describe, expect, it } from 'vitest';
import { isPrivateAddress } from '../http/fetch-outside.ts';
import { mediaUrl, storeMedia } from './media-store.ts';
import { addUser, startTestService, type TestService } from '../testing/test-service.ts';
import { describePage } from '../messages/link-previews.ts';

let service: TestService;
/** Another server on this machine. It must not be reachable through the service. */
const neighbour = createServer((_request, response) => response.end('тайна'));

beforeAll(async () => {
  service = await startTestService();
  await new Promise<void>((resolve) => neighbour.listen(0, '127.0.0.1', resolve));
});
afterAll(async () => {
  neighbour.close();
  await service.close();
});

/**
 * The name contains Cyrillic letters and an apostrophe to exercise the encoding of the
 * Content-Disposition header.
 */
const download = (url: string, headers: Record<string, string> = {}) =>
  fetch(`${service.url}/api/download?name=${encodeURIComponent("Отчёт'1.txt")}&url=${encodeURIComponent(url)}`, {
    headers,
  });

describe('download proxy', () => {
  it("returns the app's own media as a download, also in parts", async () => {
    const ownerId = addUser(service.service, 'anna');
    const media = await storeMedia(service.service, { bytes: Buffer.from('0123456789') }, { ownerId, name: 'a.txt' });
    // Both ends of a range are inclusive, so 2-4 covers three bytes.
    const response = await download(service.url + mediaUrl(media), { range: 'bytes=2-4' });
    expect(response.status).toBe(206);
    expect(await response.text()).toBe('234');
    // %D0%9E is the first Cyrillic letter in UTF-8. The apostrophe must become %27, because it
    // separates the fields of this header value and encodeURIComponent leaves it as it is.
    expect(response.headers.get('content-disposition')).toMatch(/^attachment; filename\*=UTF-8''%D0%9E.*%271\.txt$/);
    expect(response.headers.get('x-content-type-options')).toBe('nosniff');
  });

  it('does not fetch anything else from this machine or its networks', async () => {
    const { port } = neighbour.address() as AddressInfo;
    const addresses = [
      `http://127.0.0.1:${port}/`,
      `http://localhost:${port}/`,
      `http://[::ffff:7f00:1]:${port}/`,
      'http://192.168.0.1/',
      'file:///etc/passwd',
      `${service.url}/v2/chat/me`,
      `${service.url}/api/download?url=/assets/a.png`,
    ];
    // Each address is compared together with its status, so a failure shows which one got through.
    // The list includes loopback written as IPv6-mapped hex, and paths on the service's own host
    // that are not media.
    for (const address of addresses) expect([address, (await download(address)).status]).toEqual([address, 403]);
    const preview = await fetch(`${service.url}/api/og?url=${encodeURIComponent(`http://localhost:${port}/`)}`);
    expect(await preview.json()).toEqual({ error: 'Нет описания страницы' });
  });

  it.each([
    ['127.0.0.1', true],
    ['10.1.2.3', true],
    ['169.254.169.254', true],
    ['172.20.0.1', true],
    ['::1', true],
    ['fd00::1', true],
    ['fe80::1', true],
    ['::ffff:10.0.0.1', true],
    ['2002:0a00:0001::', true],
    ['93.184.216.34', false],
    ['2a02:6b8::1', false],
  ])('%s is private: %s', (address, expected) => {
    // The 2002: entry is a 6to4 address, which carries a private IPv4 address in the 32 bits after
    // its prefix.
    expect(isPrivateAddress(address)).toBe(expected);
  });
});

it('reads the description of a page', () => {
  // The sample mixes attribute orders and quote styles, encoded characters, a relative image and a
  // meta tag without content. It also has a plain title that og:title must override.
  const html = `<title>Запас</title><meta content="Схема &laquo;А&raquo;" property='og:title'><meta name=x>
    <meta property="og:image" content="/plan.png"><meta name="description" content="Стенды &#38; входы">`;
  expect(describePage(html, 'https://olha.example/stend')).toEqual({
    siteName: 'olha.example',
    title: 'Схема «А»',
    description: 'Стенды & входы',
    image: 'https://olha.example/plan.png',
  });
});
