/*
 * Checks the HTML that an attachment writer makes for an exported chat. A writer receives a map
 * from addresses to file contents, and the tests join its pieces into one string to examine. With
 * an empty map only links and fallbacks can appear; with a filled one, the content is embedded as
 * a data URL.
 */
import { expect, test } from 'vitest';
import type { Attachment } from '../../core/records/message';
import { createAttachmentWriter } from './export-attachments';
import type { TextPiece } from './export-file';
import { type ExportedMedia, MAX_TOTAL_BYTES } from './export-media';

const ADDRESS = 'https://files.example/1';
const WITHOUT_CONTENT = createAttachmentWriter(new Map());

/**
 * The size is only declared and need not match the blob, so the test of the limit needs no huge
 * file. The content appears in the data URLs exactly as given here.
 */
const fileOf = (mime: string, size = 3): ExportedMedia => ({ mime, size, content: new Blob(['AAAA']) });
const textOf = (pieces: readonly TextPiece[]) => new Blob([...pieces]).text();
const write = (attachment: Attachment, mime: string) =>
  textOf(createAttachmentWriter(new Map([[ADDRESS, fileOf(mime)]]))({ url: ADDRESS, ...attachment }));

test.each([
  'javascript:alert(1)',
  ' JavaScript:alert(1)',
  'data:text/html,<script>alert(1)</script>',
  'blob:https://chat.example/1',
  'file:///etc/passwd',
  'https://localhost/_capacitor_file_/photo.jpg',
  '',
])('an attachment with the address %s gets no link', async (url) => {
  // Comparing the whole output also proves that the rejected address does not turn up as text.
  expect(await textOf(WITHOUT_CONTENT({ kind: 'photo', url }))).toBe('<div class="att att-meta">📷 Фото</div>');
});

test('quotes in an address or a name cannot end the attribute', async () => {
  const html = await textOf(WITHOUT_CONTENT({ kind: 'file', url: `${ADDRESS}?a="b'><i>&c`, name: `"><script>'` }));
  expect(html).not.toMatch(/<(?:script|i)>/);
  // A quote that ended its value early would add names to this list or change their order.
  expect(html.match(/ [a-z]+="/g)).toEqual([' class="', ' href="', ' download="', ' target="', ' rel="']);
});

// The same WebM type becomes a video in a sticker and audio in a voice message. SVG and HTML are
// offered only as downloads of a neutral type, and a malformed type never reaches the attribute.
test.each([
  ['photo', 'image/webp', /<img src="data:image\/webp;base64,AAAA"/],
  ['sticker', 'video/webm', /<video .*src="data:video\/webm;base64,AAAA"/],
  ['voice', 'video/webm', /<audio src="data:video\/webm;base64,AAAA"/],
  ['photo', 'image/svg+xml', /<a .*href="data:application\/octet-stream;base64,AAAA" download=/],
  ['file', 'text/html', /<a .*href="data:application\/octet-stream;base64,AAAA" download=/],
  ['photo', 'image/png"onerror="alert(1)', /<img src="data:application\/octet-stream;base64,AAAA"/],
])('%s of the type %s', async (kind, mime, expected) => {
  expect(await write({ kind, name: 'Имя' }, mime)).toMatch(expected);
});

test('a file counts at each place where it stands, and a file that no longer fits stays a link', async () => {
  // Two places of half the limit fill it exactly, so the third no longer fits. All three must
  // share one writer, which keeps the running total.
  const writer = createAttachmentWriter(new Map([[ADDRESS, fileOf('image/png', MAX_TOTAL_BYTES / 2)]]));
  const places = await Promise.all([1, 2, 3].map(() => textOf(writer({ kind: 'photo', url: ADDRESS }))));
  expect(places.map((html) => html.includes('AAAA'))).toEqual([true, true, false]);
  expect(places[2]).toContain(`href="${ADDRESS}"`);
});

test('media that are not in the file stay links when a foreign host would serve them', async () => {
  const write = (kind: string, url: string) => textOf(WITHOUT_CONTENT({ kind, url, name: 'Имя' }));
  for (const kind of ['photo', 'video', 'voice']) {
    expect(await write(kind, ADDRESS)).toMatch(/^<a [^>]*href="https:\/\/files\.example\/1"[^>]*>📎 Имя<\/a>$/);
    // A path without a host resolves to the test page's own origin, so the element may load it,
    // while the foreign address above becomes a plain link.
    expect(await write(kind, '/media/1')).toMatch(/<(?:img|video|audio) [^>]*src="http:\/\/localhost:3000\/media\/1"/);
  }
});
