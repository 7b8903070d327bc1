/*
 * Runs requests about notes and invitations for two users against one service that all the tests
 * share. Notes stay from one test to the next, so later tests rely on what earlier ones left: Igor
 * must have no notes before he accepts the invitation.
 */
import { afterAll, beforeAll, expect, it } from 'vitest';
import { startTestService, type TestClient, type TestService } from '../testing/test-service.ts';

let service: TestService;
let anna: TestClient;
let igor: TestClient;

beforeAll(async () => {
  service = await startTestService();
  [anna, igor] = await Promise.all([service.join('anna'), service.join('igor')]);
});
afterAll(() => service.close());

// The path leads from the chat calls to the calls for notes.
const ask = (who: TestClient, method: string, path: string, body?: object) =>
  who.fetch(`${method} /../notes${path}`, body) as Promise<{ status: number; data: any }>; // oxlint-disable-line typescript/no-explicit-any

it('creates a note once, returns pages ordered by the last change, and hides notes from others', async () => {
  const ids = [];
  for (const title of ['один', 'два', 'три']) {
    // The title is also the clientId, which lets the repeated request below refer to the first
    // note.
    const { data } = await ask(anna, 'POST', '', { clientId: title, title, body: '', color: 'blue', pinned: false });
    ids.push(data.note.id);
  }
  // The clientId is already known, so storeNote returns the first note and ignores the new title.
  const repeated = await ask(anna, 'POST', '', { clientId: 'один', title: 'другой текст' });
  expect(repeated.data.note.id).toBe(ids[0]);
  // The edit moves the oldest note to the top. The space at the end must survive as typed.
  await ask(anna, 'PATCH', `/${ids[0]}`, { title: 'один ' });

  const first = (await ask(anna, 'GET', '?limit=2')).data;
  expect(first.notes.map(({ title }: { title: string }) => title)).toEqual(['один ', 'три']);
  // The first page ended at 'три', so the second begins with 'два' and, as the list ends there,
  // has no further cursor.
  const second = (await ask(anna, 'GET', `?limit=2&cursor=${encodeURIComponent(first.nextCursor)}`)).data;
  expect(second).toMatchObject({ notes: [{ title: 'два' }], nextCursor: null });
  expect((await ask(igor, 'PATCH', `/${ids[0]}`, { title: 'чужое' })).status).toBe(404);
  expect((await ask(igor, 'GET', '')).data.notes).toEqual([]);
});

it('gives each user who accepts an invitation a separate copy, once, of what the note said when it was shared', async () => {
  const { data } = await ask(anna, 'POST', '', { clientId: 'shared', title: 'Пирог', body: '<p>Мука</p>' });
  const { invite } = (await ask(anna, 'POST', `/${data.note.id}/share`, {})).data;
  const token = invite.url.split('/').at(-1);
  expect((await ask(anna, 'POST', `/${data.note.id}/share`, {})).data.invite.url).toBe(invite.url);
  // The edit comes after the sharing, so the old title and body expected below can come only from
  // the invitation.
  await ask(anna, 'PATCH', `/${data.note.id}`, { title: 'Пирог на юбилей', body: '<p>Не говорить Игорю</p>' });
  expect((await ask(anna, 'POST', `/${data.note.id}/share`, {})).data.invite.url).not.toBe(invite.url);
  expect((await ask(igor, 'GET', `/invites/${token}`)).data.invite).toMatchObject({ title: 'Пирог', canAccept: true });
  const { noteId } = (await ask(igor, 'POST', `/invites/${token}/accept`, {})).data;
  expect((await ask(igor, 'POST', `/invites/${token}/accept`, {})).status).toBe(409);
  // Deleting the original ends the invitation, but Igor's copy is a separate note and stays.
  await ask(anna, 'DELETE', `/${data.note.id}`);
  expect((await ask(igor, 'GET', `/invites/${token}`)).status).toBe(404);
  // For arrays, toMatchObject also compares the length, so a second copy would fail here.
  expect((await ask(igor, 'GET', '')).data.notes).toMatchObject([{ id: noteId, title: 'Пирог', body: '<p>Мука</p>' }]);
});

it('refuses a text that is too long, and keeps the note as it was', async () => {
  const { data } = await ask(anna, 'POST', '', { clientId: 'long', title: 'Роман', body: '<p>Глава 1</p>' });
  // One character above the limit of 200 000.
  const refused = await ask(anna, 'PATCH', `/${data.note.id}`, { body: 'а'.repeat(200_001) });
  // The dot in the pattern matches any one character, so the test doesn't depend on how thousands
  // are separated.
  expect([refused.status, refused.data.message]).toEqual([
    400,
    expect.stringMatching(/^Текст заметки: не больше 200.000 знаков$/),
  ]);
  expect((await ask(anna, 'GET', '')).data.notes[0]).toMatchObject({ title: 'Роман', body: '<p>Глава 1</p>' });
});
