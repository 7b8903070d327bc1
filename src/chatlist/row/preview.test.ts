/*
 * Checks the text, the delivery state and the counts that a row of the chat list shows. The tables
 * give only the fields that matter for a case, and the helpers fill in the rest. Some cases use
 * the fields listed on the chat itself, others a loaded message, and some let the two disagree to
 * fix which one wins.
 */
import { expect, test } from 'vitest';
import type { Chat } from '../../core/records/chat';
import type { Message } from '../../core/records/message';
import { chatPreviewText, formatChatCount, formatNewCount, lastMessageState } from './preview';

/**
 * Matches `lastMessageSenderId` in the cases that tell an own message by its sender. The others
 * use `lastMessageFrom` or the loaded message.
 */
const ME = '7';
/**
 * The empty preview makes `chatPreviewText` turn to the loaded messages. A case that sets a
 * preview gets that one instead.
 */
const chat = (fields: Partial<Chat>) => ({ id: '1', preview: '', ...fields }) as Chat;
/**
 * Messages are the user's own unless a case says otherwise. That is why the caption «Море» gets
 * the prefix «Вы: » without naming a sender.
 */
const message = (fields: Partial<Message>) => ({ id: '500', from: 'me', kind: 'text', text: '', ...fields }) as Message;
const loaded = (...messages: Partial<Message>[]) => ({ messages: messages.map(message) });

test.each<[string, Partial<Chat>, string]>([
  ['of the other side', { preview: 'Привет', lastMessageFrom: 'them' }, 'Привет'],
  ['own', { preview: 'Привет', lastMessageSenderId: ME }, 'Вы: Привет'],
  ['own, in Hebrew', { preview: 'מתי?', lastMessageSenderId: ME }, '\u200FВы: מתי?'],
  ['own, with Arabic digits in a smiley', { preview: '٩(◕‿◕)۶', lastMessageSenderId: ME }, 'Вы: ٩(◕‿◕)۶'],
  ['own, named already', { preview: 'Вы: Привет', lastMessageFrom: 'me' }, 'Вы: Привет'],
  ['formatted', { preview: '**Срочно!**\nЗвони', lastMessageFrom: 'them' }, 'Срочно! Звони'],
  ['nothing', { lastMessageFrom: 'me' }, ''],
  ['loaded', loaded({ text: 'x'.repeat(70), from: 'them' }), `${'x'.repeat(64)}…`],
  ['a caption', loaded({ kind: 'photo', caption: 'Море' }), 'Вы: Море'],
  ['a file', loaded({ kind: 'voice', from: 'them' }), '🎤 Голосовое сообщение'],
  ['no comment', loaded({ text: 'Пост', from: 'them' }, { id: '501', text: 'Ого', parentMessageId: '500' }), 'Пост'],
  // The latest message is newer than the last loaded one.
  ['newer than what is loaded', { preview: 'Да', lastMessageId: '501', lastMessageFrom: 'them', ...loaded({}) }, 'Да'],
])('the preview: %s', (_case, fields, text) => {
  expect(chatPreviewText(chat(fields), ME)).toBe(text);
});

// The read marks have to be compared as numbers. As strings, '1000' sorts before '500', and a
// message above the mark would count as read. An id such as 'pending-1' is not numeric and is not
// compared with the mark at all.
test.each<[string, Partial<Chat>, string | undefined]>([
  ['from the other side', { lastMessageFrom: 'them', lastMessageStatus: 'read' }, undefined],
  ['listed', { lastMessageFrom: 'me', lastMessageStatus: 'delivered' }, 'delivered'],
  ['unknown', { lastMessageFrom: 'me' }, 'sent'],
  ['below the read mark', { lastMessageFrom: 'me', lastMessageId: '500', peerReadUpToId: 500 }, 'read'],
  ['above the read mark', { lastMessageFrom: 'me', lastMessageId: '1000', peerReadUpToId: 500 }, 'sent'],
  ['on its way', loaded({ id: 'pending-1', pending: true, status: 'pending' }), 'pending'],
  ['failed', { ...loaded({ id: 'pending-1', failed: true }), lastMessageStatus: 'sent' }, 'failed'],
  [
    'further than the list says',
    { lastMessageId: '500', lastMessageStatus: 'sent', ...loaded({ status: 'read' }) },
    'read',
  ],
  // The status in the list belongs to a deleted message.
  ['without a listed message', { ...loaded({ status: 'sent' }), lastMessageStatus: 'read' }, 'sent'],
])('the mark of an own message: %s', (_case, fields, state) => {
  expect(lastMessageState(chat(fields), ME, true)).toBe(state);
  // Without read receipts a read message shows as delivered. The other states, and undefined, stay
  // as they are.
  expect(lastMessageState(chat(fields), ME, false)).toBe(state === 'read' ? 'delivered' : state);
});

test('counts are written in words', () => {
  // Russian plurals do not follow the last digit alone: 21 takes the form of 1, but 11 takes the
  // form of 5.
  expect([1, 2, 5, 11, 21].map(formatChatCount)).toEqual(['1 чат', '2 чата', '5 чатов', '11 чатов', '21 чат']);
  expect([1, 3, 11].map(formatNewCount)).toEqual(['1 новое', '3 новых', '11 новых']);
});
