/*
 * Checks how raw message records become messages, through two helpers: read fills in an id and a
 * sender, and readFile wraps a single file as the only attachment. The tests go from direction and
 * kind to attachments, quoted and forwarded authors, and the smaller parts such as reactions,
 * buttons and polls. The last ones cover places and malformed input. Many of the expected values
 * depend on the readers of authors, parts and attachments.
 */
import { expect, test } from 'vitest';
import type { Message } from './message';
import { transformMessage } from './transform-message';

/**
 * The second argument is the id of the current user. The default sender 5 therefore makes a
 * message incoming, and senderId: 7 makes it the user's own.
 */
const read = (record: object): Message => transformMessage({ id: 1, senderId: 5, ...record }, '7');
const readFile = (file: object): Message => read({ attachments: [file] });

test('an own message has a status, an incoming one has none', () => {
  expect(read({ senderId: 7, readAt: 'x' })).toMatchObject({ from: 'me', status: 'read' });
  expect(read({ status: 'read' })).toMatchObject({ from: 'them', status: undefined, authorId: '5' });
  // The bot has the same id as the user, yet the message is incoming: being written by a bot
  // outranks a matching sender id.
  expect(read({ senderId: 7, senderBotId: 7 }).from).toBe('them');
});

// The results are compared in the order of the records. A poll wins over an attached photo, and a
// client id starting with 'poll:' is enough to make one. 'constructor' is a name that plain
// objects inherit, so a careless table lookup would find something for it; the expected kind is
// 'file'.
test('the kind follows from the attachments', () => {
  const kindOf = (record: object) => read(record).kind;
  expect([
    kindOf({}),
    kindOf({ poll: {}, attachments: [{ kind: 'photo' }] }),
    kindOf({ clientId: 'poll:1' }),
    kindOf({ attachments: [{ kind: 'photo' }, { kind: 'photo' }] }),
    kindOf({ attachments: [{ kind: 'audio' }] }),
    kindOf({ attachments: [{ kind: 'x', mime: 'audio/mpeg' }] }),
    kindOf({ attachments: [{ kind: 'photo', url: '/stickers/a.webp' }] }),
    kindOf({ attachments: [{ kind: 'constructor' }] }),
    kindOf({ mediaUrl: '/a.jpg', mediaKind: 'photo', type: 'message' }),
  ]).toEqual(['text', 'poll', 'poll', 'media-group', 'media-group', 'media-group', 'sticker', 'file', 'photo']);
});

test("a file in the message's own fields becomes an attachment", () => {
  // The record mixes spellings and has a zero width in w, which must not hide videoWidth. The 75.9
  // seconds are shown as '1:15', with the fraction cut off, while durationSec keeps it.
  const message = read({ mediaUrl: '/a.mp4', mediaKind: 'video', duration_sec: 75.9, videoWidth: 320, w: 0, id: 44 });
  expect(message).toMatchObject({ mediaUrl: '/a.mp4', duration: '1:15', durationSec: 75.9 });
  expect(message.attachments).toMatchObject([{ kind: 'video', url: '/a.mp4', meta: { width: 320, duration: 75.9 } }]);
  // The message's id 44 must not pass for the id of the attachment built from its fields.
  expect(message.attachments?.[0]?.id).toBeUndefined();
});

test('sizes, names and durations of files', () => {
  const sizeOf = (size: unknown) => readFile({ size }).attachments?.[0]?.size;
  // Fractions are cut and a negative size becomes 0, but an unreadable or missing size stays
  // undefined. The last two are why a file without a size shows an empty text and not a zero.
  expect([sizeOf('2048.7'), sizeOf(-3), sizeOf('big'), sizeOf(undefined)]).toEqual([2048, 0, undefined, undefined]);
  expect(readFile({ url: '/files/a.pdf', size: 2048 }).file).toMatchObject({ name: 'a.pdf', size: '2 КБ' });
  expect(readFile({}).file).toMatchObject({ name: 'Файл', size: '' });
  // A zero duration means unknown, so the property must be absent altogether.
  expect(readFile({ kind: 'voice', duration: 0 })).not.toHaveProperty('duration');
  expect(readFile({ kind: 'voice', transcription: { text: 'Алло' } })).toMatchObject({ transcription: 'Алло' });
});

test('the quoted and the forwarded author', () => {
  const { replyTo } = read({ replyPreview: { id: 3, body: 'Да', senderBot: { id: 8, name: 'Бот' }, quote: 'Д' } });
  // toEqual ignores properties that are undefined, so the kind may also be missing here. An
  // unexpected extra value would still fail the test.
  expect(replyTo).toEqual({ id: '3', text: 'Да', author: 'Бот', kind: undefined, quote: 'Д' });
  const forwardOf = (forwardedFrom: object) => read({ forwardedFrom }).forwardFrom;
  // Without a name the id is worked into one, and without an id a fixed word is used. A nested bot
  // record is enough to change the type to 'bot'.
  expect(forwardOf({ senderId: 4 })).toEqual({ id: '4', type: 'user', name: 'Пользователь 4' });
  expect(forwardOf({})).toMatchObject({ name: 'Неизвестно' });
  expect(forwardOf({ senderBot: { id: 8, username: 'help' } })).toMatchObject({ type: 'bot', username: 'help' });
});

test('reactions, statuses, buttons and contacts', () => {
  const message = read({
    clientId: 'friendreq:5:7',
    reactions: [{ reaction: 'heart', count: 1, userIds: [7] }, { reaction: '🎉' }],
    messageStatuses: [{ id: 1, title: 'Готово', userIds: ['7', 'x'] }, { id: 2 }, { title: 'Нет' }],
    buttons: [{ text: 'Да', action: 'yes' }, [{ label: 'Сайт', url: 'https://a.b' }, { text: '' }], []],
    poll: { question: 'Идём?', allow_revote: 0, options: [{ id: 1, label: 'Да', count: 2 }] },
  });
  // Statuses lacking a title or an id are gone, as are the button without text and the empty row.
  // The lone button has a row of its own, and its action is found in both data fields. A poll
  // option's label and count are read as text and votes.
  expect(message).toMatchObject({
    system: true,
    systemKind: 'friend_request',
    reactions: [{ reaction: '\u2764\uFE0F' }, { reaction: '🎉', count: 0, userIds: [] }],
    messageStatuses: [{ id: 1, title: 'Готово', color: '#0075FF', userIds: [7] }],
    buttons: [[{ text: 'Да', data: 'yes', callbackData: 'yes' }], [{ text: 'Сайт', url: 'https://a.b' }]],
    poll: { allowRevote: false, options: [{ id: 1, text: 'Да', votes: 2 }], myOptionIds: [] },
  });
  // Voting again is allowed unless the poll says otherwise; the 0 above is such a refusal.
  expect(read({ poll: {} }).poll?.allowRevote).toBe(true);
});

test('a place needs coordinates, and its secret is left out', () => {
  const locationOf = (meta: object) => readFile({ kind: 'location', meta }).location;
  // The latitude arrives as a text and becomes a number. The number 1 is not accepted as a sign of
  // a live position.
  expect(locationOf({ latitude: '55.7', lng: 37.6, live: 1, refreshToken: 's' })).toMatchObject({
    lat: 55.7,
    live: false,
  });
  // One coordinate alone makes no place.
  expect(locationOf({ latitude: 55.7, refreshToken: 's' })).toBeUndefined();
  const place = readFile({ kind: 'location', meta: { lat: 1, lng: 2, refreshToken: 's' } });
  // Searches the whole message as text, so the key is noticed at any depth, including the meta of
  // the attachment.
  expect(JSON.stringify(place)).not.toContain('refreshToken');
});

test('odd messages get defaults', () => {
  // The first three values are no records at all, and the fourth has the wrong type in several
  // fields. The current user is null here, so none of these messages may count as the user's own.
  for (const value of [null, 'text', [], { id: 1, attachments: 'x', reactions: {}, buttons: 'x', createdAt: 'soon' }]) {
    expect(transformMessage(value, null)).toMatchObject({ text: '', time: '', from: 'them', attachments: [] });
  }
  const odd = { toString: 1 };
  const message = read({
    senderId: 7,
    status: odd,
    attachments: [{ size: odd }],
    reactions: [{ userIds: [odd, null, 4] }],
  });
  // The message is the user's own, so it needs a status, and an unreadable one falls back to
  // 'sent'. Of the user ids only 4 remains: null must be dropped and not turned into 0.
  expect(message).toMatchObject({ status: 'sent', attachments: [{ size: undefined }], reactions: [{ userIds: [4] }] });
});
