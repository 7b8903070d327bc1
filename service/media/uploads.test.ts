/*
 * Tests uploads from the first request to the download and deletion of the stored file, over HTTP
 * against a running service. Large files go in parts to signed addresses, and small ones as a
 * form. The tests share one service and the user anna, so what one test leaves behind is visible
 * to the next. The check for an empty upload folder relies on the uploads before it being
 * completed or cancelled.
 */
import { readdirSync } from 'node:fs';
import { afterAll, beforeAll, describe, expect, it } from 'vitest';
import { storeMessage } from '../messages/store-message.ts';
import { createChat } from '../chats/create-chat.ts';
import type { AttachmentRecord } from '../state/records.ts';
import { startTestService, type TestClient, type TestService } from '../testing/test-service.ts';

/**
 * Has to equal the part size of the service, because the tests cut the file here and expect two
 * parts for 1000 bytes more.
 */
const PART_SIZE = 8 * 1024 * 1024;
/** A picture of one pixel. */
const PNG = Buffer.from(
  'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==',
  'base64',
);

let service: TestService;
let anna: TestClient;

beforeAll(async () => {
  service = await startTestService();
  anna = await service.join('anna');
});
afterAll(() => service.close());

/**
 * Joins the fields of several answers in one type. A single answer fills only some of them, so a
 * test may read just those that its request returns.
 */
interface Started {
  sessionId: string;
  sessionToken: string;
  totalParts: number;
  parts: { partNumber: number; url: string }[];
  attachment: AttachmentRecord;
  attachments: AttachmentRecord[];
}

const call = async (request: string, body: object) => (await anna.call(request, body)) as unknown as Started;

/**
 * Sends no session, because the signed address is enough. It returns the status instead of
 * throwing, so that refusals can be compared as numbers.
 */
const put = (url: string, body: Uint8Array) =>
  fetch(url, { method: 'PUT', body: new Uint8Array(body) }).then((response) => response.status);

const get = (url: string, range?: string) => fetch(service.url + url, { headers: range ? { range } : {} });

async function sendForm(path: string, fields: Record<string, string>, file: Blob, name: string): Promise<Started> {
  const form = new FormData();
  // The file comes before the fields, so the service learns the kind and the wanted name only
  // after the content.
  form.append('files', file, name);
  for (const [field, value] of Object.entries(fields)) form.append(field, value);
  const { token } = service.service.sessions.start(anna.userId);
  // No content type is set here, because fetch has to add the one with the boundary of the form.
  const headers = { authorization: `Bearer ${token}` };
  const response = await fetch(`${service.url}/v2/chat${path}`, { method: 'POST', headers, body: form });
  return (await response.json()) as Started;
}

describe('in parts', () => {
  const bytes = Buffer.alloc(PART_SIZE + 1000, 'река');

  // The name contains steps to parent folders and the type is HTML. The name must come back
  // unchanged, but the type must not.
  const start = (size = bytes.length) =>
    call('POST /upload/multipart/init', { fileName: '../../смета.bin', mime: 'text/html', size, kind: 'file' });

  it('joins parts in any order and returns any range of the file', async () => {
    const { sessionId, sessionToken, totalParts } = await start();
    expect(totalParts).toBe(2);
    const { parts } = await call(`POST /upload/multipart/${sessionId}/parts`, { sessionToken, partNumbers: [1, 2] });
    const [first, second] = parts.map(({ url }) => url) as [string, string];

    // The signature covers the number of the part, so an address for part 2 cannot be rewritten
    // for part 1.
    expect(await put(second.replace('/2?', '/1?'), bytes.subarray(0, PART_SIZE))).toBe(403);
    // One byte is missing: 999 arrive where the last part must have 1000.
    expect(await put(second, bytes.subarray(PART_SIZE, -1))).toBe(400);
    expect(await put(second, bytes.subarray(PART_SIZE))).toBe(200);
    // Completing too early must not end the session, since the missing part is sent right after
    // this.
    await expect(call(`POST /upload/multipart/${sessionId}/complete`, { sessionToken })).rejects.toMatchObject({
      status: 409,
    });
    expect(await put(first, bytes.subarray(0, PART_SIZE))).toBe(200);

    const { attachment } = await call(`POST /upload/multipart/${sessionId}/complete`, { sessionToken });
    expect(attachment).toMatchObject({ kind: 'file', name: '../../смета.bin', size: bytes.length });

    const whole = await get(attachment.url);
    expect(whole.headers.get('content-type')).toBe('application/octet-stream'); // not as HTML, which could run scripts
    expect(Buffer.from(await whole.arrayBuffer()).equals(bytes)).toBe(true);
    // Eight bytes across the border of the parts show that they were joined in the right order.
    // The end of a range is included, but the end of subarray is not, hence 3 here and 4 below.
    const middle = await get(attachment.url, `bytes=${PART_SIZE - 4}-${PART_SIZE + 3}`);
    expect(middle.status).toBe(206);
    expect(middle.headers.get('content-range')).toBe(`bytes ${PART_SIZE - 4}-${PART_SIZE + 3}/${bytes.length}`);
    expect(Buffer.from(await middle.arrayBuffer())).toEqual(bytes.subarray(PART_SIZE - 4, PART_SIZE + 4));
    expect(Buffer.from(await (await get(attachment.url, 'bytes=-4')).arrayBuffer())).toEqual(bytes.subarray(-4));
    // Positions count from zero, so the first one after the end equals the length and cannot be
    // served.
    expect((await get(attachment.url, `bytes=${bytes.length}-`)).status).toBe(416);
  });

  it('accepts an empty file, and lets only the owner cancel an upload', async () => {
    const empty = await start(0);
    // An empty file needs no part. The whole answer serves as the body, because it contains the
    // session token.
    const { attachment } = await call(`POST /upload/multipart/${empty.sessionId}/complete`, empty);
    expect(await (await get(attachment.url)).text()).toBe('');

    const { sessionId, sessionToken } = await start();
    const igor = await service.join('igor');
    // The request of the stranger does not fail, it just has no effect. The next call proves this,
    // as it still gets an address for the same session.
    await igor.call(`DELETE /upload/multipart/${sessionId}`, { sessionToken });
    await call(`POST /upload/multipart/${sessionId}/parts`, { sessionToken, partNumbers: [1] });
    await call(`DELETE /upload/multipart/${sessionId}`, { sessionToken });
    await expect(call(`POST /upload/multipart/${sessionId}/complete`, { sessionToken })).rejects.toMatchObject({
      status: 404,
    });
    expect(readdirSync(`${service.service.filesDir}/uploads`)).toEqual([]);
  });

  it('accepts parts at a separate address, from any page and without a session', async () => {
    const { sessionId, sessionToken } = await start(4);
    const { parts } = await call(`POST /upload/multipart/${sessionId}/parts`, { sessionToken, partNumbers: [1] });
    const url = parts[0]?.url ?? '';
    expect(new URL(url).origin).toBe(service.storageUrl);
    expect(service.storageUrl).not.toBe(service.url);
    const question = await fetch(url, { method: 'OPTIONS', headers: { origin: 'https://tavo.example' } });
    expect(question.headers.get('access-control-allow-origin')).toBe('*');
    // Two Cyrillic letters take two bytes each in UTF-8, which makes the 4 bytes announced above.
    expect(await put(url, Buffer.from('река'.slice(0, 2)))).toBe(200);

    const { attachment } = await call(`POST /upload/multipart/${sessionId}/complete`, { sessionToken });
    expect((await get(attachment.url)).status).toBe(200);
    // After completion, the same request deletes the finished file, as long as nothing uses it.
    await call(`DELETE /upload/multipart/${sessionId}`, { sessionToken });
    expect((await get(attachment.url)).status).toBe(404);
  });
});

describe('as a form', () => {
  it('keeps the given name and measures a picture', async () => {
    // The name in this field wins over "blob", the name of the file in the form.
    const fields = { chatUploadFileName: 'Берег.png', kind: 'photo' };
    const { attachments } = await sendForm('/upload', fields, new Blob([PNG], { type: 'image/png' }), 'blob');
    expect(attachments).toMatchObject([
      { kind: 'photo', name: 'Берег.png', mime: 'image/png', meta: { width: 1, height: 1 } },
    ]);
  });

  it('never sends an SVG as a picture, because drawing it can take minutes', async () => {
    const drawing = new Blob(['<svg xmlns="http://www.w3.org/2000/svg"/>'], { type: 'image/svg+xml' });
    const { attachments } = await sendForm('/upload', { kind: 'photo' }, drawing, 'план.svg');
    // The declared type is refused and the ending is not in the list, so the general type remains.
    // With that type, the requested photo becomes a file.
    expect(attachments).toMatchObject([{ kind: 'file', name: 'план.svg', mime: 'application/octet-stream' }]);
    const { headers } = await get(attachments[0]?.url ?? '');
    expect(headers.get('content-type')).toBe('application/octet-stream');
  });

  it('takes a voice message with its length', async () => {
    const voice = new Blob(['звук'], { type: 'audio/webm' });
    // The content is no real sound, so the length can only come from the field. It is sent as text
    // and must return as a number.
    const { attachment } = await sendForm('/media/voice', { kind: 'voice', duration: '7.5' }, voice, 'voice.webm');
    expect(attachment).toMatchObject({ kind: 'voice', mime: 'audio/webm', meta: { duration: 7.5 } });
  });

  it('reports that a video is being processed, and when this is done', async () => {
    const video = new Blob(['видео'], { type: 'video/mp4' });
    const { attachments } = await sendForm('/upload', {}, video, 'море.mp4');
    const token = attachments[0]?.meta?.processingToken;
    expect(await anna.call('POST /upload/processing', { token })).toMatchObject({ processing: true });
    const done = () => anna.call('POST /upload/processing', { token });
    // Ten bytes add almost nothing to the shortest processing time of 800 ms, so the job ends
    // within the second for which poll repeats the question by default.
    await expect.poll(done).toMatchObject({ attachment: { kind: 'video', meta: {} } });
  });
});

it('deletes a file only for its owner, and only if it is not in use', async () => {
  const upload = async () => {
    const { attachments } = await sendForm('/upload', {}, new Blob([PNG], { type: 'image/png' }), 'a.png');
    return attachments[0] as AttachmentRecord;
  };
  // Equal bytes still give two rows with their own keys, so one can be deleted without the other.
  const [shown, unused] = [await upload(), await upload()];
  const chat = createChat(service.service, { type: 'saved', members: [{ userId: anna.userId }] });
  // From here on, the message mentions the address of the first file, which protects it even from
  // its owner.
  storeMessage(service.service, { chatId: chat.id, senderId: anna.userId, attachments: [shown] });

  const stranger = await service.join('olga');
  await stranger.call(`DELETE /media/attachments/${unused.attachmentId}`);
  expect((await get(unused.url)).status).toBe(200);
  // Both addresses go in one request, to show that a file in use does not stop the deletion of the
  // other.
  await anna.call('DELETE /media', { urls: [shown.url, unused.url] });
  expect((await get(shown.url)).status).toBe(200);
  expect((await get(unused.url)).status).toBe(404);
});
