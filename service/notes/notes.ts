/*
 * Lists, creates, edits and deletes a user's notes, and rings their reminders from a timer. Calls
 * that name a note first find it through requireOwn, then change the stored row in place. Two
 * times are kept apart: movedAt decides the order and the page cursor and also changes with a pin
 * or a new reminder, while updatedAt follows title, body and color.
 */
import { badRequest, notFound } from '../http/api-error.ts';
import { readCount, readId, readText, readTime, readWritten } from '../http/read.ts';
import { every } from '../every.ts';
import { sendPush } from '../notifications/send-push.ts';
import type { Call, Service } from '../service.ts';
import { noteRows, type NoteRow, setNoteReminder, storeNote } from './note-rows.ts';

const products = { base: 'products' } as const;
const COLORS = ['default', 'blue', 'green', 'yellow', 'red', 'purple'];
const MAX_TITLE = 500;
const MAX_BODY = 200_000;

/** The private notes of a user. */
export function registerNotes(service: Service): void {
  const rows = noteRows(service);
  const requireOwn = ({ user, params }: Call): NoteRow => {
    const note = rows.get(readId(params.noteId) ?? 0);
    // A missing note and a note of another user get the same answer, so the caller can't tell
    // which it was.
    if (note?.ownerId !== user.id) throw notFound('Заметка не найдена');
    return note;
  };

  service.route(
    'GET /notes',
    ({ user, query }) => {
      const notes = [...rows.values()].filter(({ ownerId }) => ownerId === user.id).sort(byChange);
      // The cursor is the place of the last note already sent. The list runs downwards, so the
      // next page starts at the first smaller place, even if that note has since moved or been
      // deleted.
      const start = query.cursor ? notes.findIndex((note) => placeOf(note) < String(query.cursor)) : 0;
      const limit = readCount(query.limit, 40, 100);
      // If nothing is left after the cursor, findIndex gives -1, and slice would count that from
      // the end and could return the last note again.
      const page = start < 0 ? [] : notes.slice(start, start + limit);
      const last = page.at(-1);
      // Three notes with a limit of 2 give a cursor after the first page and null after the
      // second. An empty page gives null too.
      return { notes: page.map(viewOf), nextCursor: last && last !== notes.at(-1) ? placeOf(last) : null };
    },
    products,
  );

  service.route(
    'POST /notes',
    ({ user, body }) => {
      const now = new Date().toISOString();
      const clientId = readText(body.clientId, 100);
      const fresh = { title: '', body: '', color: 'default', pinned: false, createdAt: now, updatedAt: now };
      // The defaults come first so that fields from the request replace them.
      const note = { ...fresh, ...readFields(body), ownerId: user.id, clientId };
      // This may be an earlier note with the same clientId, so the answer takes its times from the
      // row and not from now.
      const { id, createdAt, updatedAt } = storeNote(service, note);
      return { note: { id, createdAt, updatedAt } };
    },
    products,
  );

  service.route(
    'PATCH /notes/:noteId',
    (call) => {
      const note = requireOwn(call);
      // A text that is too long throws here, before the note is touched.
      const fields = readFields(call.body);
      Object.assign(note, fields, { movedAt: new Date().toISOString() });
      // A pin does not change the content of the note.
      const { title, body, color } = fields;
      // Compares with undefined, so clearing a title also counts as a change.
      if ((title ?? body ?? color) !== undefined) note.updatedAt = note.movedAt;
      return {};
    },
    products,
  );

  service.route('DELETE /notes/:noteId', (call) => void rows.delete(requireOwn(call).id), products);

  service.route(
    'POST /notes/:noteId/reminder',
    (call) => {
      const at = readTime(call.body.at);
      if (!at) throw badRequest('Неверное время напоминания');
      const note = requireOwn(call);
      // The reminder is replaced as a whole, with a new id and without hasRung, so it can ring
      // again.
      setNoteReminder(service, note, readWritten(call.body.label, 'Текст напоминания', MAX_TITLE), at);
      note.movedAt = new Date().toISOString();
      return {};
    },
    products,
  );

  service.route('DELETE /notes/:noteId/reminder', (call) => void delete requireOwn(call).reminder, products);

  every(service, 1000, () => {
    const now = Date.now();
    // A reminder that has rung stays on the note and is found again every second. ring turns it
    // away.
    for (const note of rows.values()) if (note.reminder && Date.parse(note.reminder.at) <= now) ring(service, note);
  });
}

/** Reminds the owner once, in all browsers that accept pushes. */
function ring(service: Service, { id, ownerId, reminder }: NoteRow): void {
  if (!reminder || reminder.hasRung) return;
  // Set before the push, which is not awaited, so a push that fails is not repeated.
  reminder.hasRung = true;
  service.state.changed();
  void sendPush(service, ownerId, {
    data: { type: 'reminder', noteId: String(id), reminderId: String(reminder.id) },
    notification: { title: '🔔 Напоминание', body: reminder.label },
  });
}

/** Sorts like the list: by the last change, then by id. */
const placeOf = ({ movedAt, id }: NoteRow): string => `${movedAt}.${String(id).padStart(12, '0')}`;
/**
 * Newest first. Places are compared as text, which is why ids are padded: 000000000009 sorts below
 * 000000000010, while '9' would sort above '10'.
 */
const byChange = (one: NoteRow, other: NoteRow): number => (placeOf(one) < placeOf(other) ? 1 : -1);

function viewOf({ id, title, body, color, pinned, reminder, createdAt, updatedAt }: NoteRow) {
  // fired follows the clock and not hasRung, so it can be true shortly before the timer rings.
  const view = reminder && {
    id: reminder.id,
    label: reminder.label,
    at: reminder.at,
    fired: Date.parse(reminder.at) <= Date.now(),
  };
  return { id, title, body, color, pinned, reminder: view ?? null, createdAt, updatedAt };
}

/** The fields that a request changes. All others stay. */
function readFields(request: Record<string, unknown>): Partial<NoteRow> {
  // A value of the wrong type or an unknown color is left out without an error, but a text above
  // its limit refuses the request.
  const { title, body, color, pinned } = request;
  return {
    ...(typeof title === 'string' && { title: readWritten(title, 'Заголовок', MAX_TITLE) }),
    ...(typeof body === 'string' && { body: readWritten(body, 'Текст заметки', MAX_BODY) }),
    ...(COLORS.includes(String(color)) && { color: String(color) }),
    ...(typeof pinned === 'boolean' && { pinned }),
  };
}
