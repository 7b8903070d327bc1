/*
 * Checks the plain functions behind the pin banner and the topic bar: which pin is shown after the
 * list changes, which pins belong to a post, what a pin's line says and which topic remains after
 * a deletion. No component is rendered; two helpers build the records.
 */
import { expect, it } from 'vitest';
import { keptTopic } from '../../chats/topics-api';
import type { Chat, PinnedMessageRef } from '../../core/records/chat';
import { pinnedIndexFor, pinnedLine, pinnedMessagesForThread } from './pinned-messages';

/**
 * The defaults describe a text pin in the chat itself. The given fields are spread last and so
 * override them.
 */
const pin = (id: string, fields: Partial<PinnedMessageRef> = {}): PinnedMessageRef => ({
  id,
  parentMessageId: null,
  body: `Запись ${id}`,
  senderId: null,
  attachmentKind: null,
  attachmentCount: 0,
  ...fields,
});

/**
 * There is no messages array, so no pin counts as loaded and the results rest on the pin records
 * alone.
 */
const chatWith = (pinnedMessages: PinnedMessageRef[]) => ({ id: '1', kind: 'group', pinnedMessages }) as Chat;

it('shows a new pin, and else the same one when others go, or the nearest one when that pin is gone', () => {
  const pins = [pin('10'), pin('11'), pin('12')];
  expect(pinnedIndexFor(pins, pins, 2)).toBe(2);
  // Pin 10 goes, so the shown pin 12 moves from place 2 to place 1.
  expect(pinnedIndexFor(pins.slice(1), pins, 2)).toBe(1);
  // Here the shown pin 12 itself goes, and its old place is limited to the last one: min(2, 1) =
  // 1.
  expect(pinnedIndexFor(pins.slice(0, 2), pins, 2)).toBe(1);
  // For an empty list min(2, -1) is raised to 0, so the index is not negative.
  expect(pinnedIndexFor([], pins, 2)).toBe(0);
  // A new pin wins over the shown one wherever it is inserted, at place 0 here and at place 3
  // below.
  expect(pinnedIndexFor([pin('13'), ...pins], pins, 2)).toBe(0);
  expect(pinnedIndexFor([...pins, pin('13')], pins, 0)).toBe(3);
});

it('keeps the pins of comments with their post', () => {
  const chat = chatWith([pin('10'), pin('11', { parentMessageId: '5' })]);
  expect(pinnedMessagesForThread(chat, null).map(({ id }) => id)).toEqual(['10']);
  expect(pinnedMessagesForThread(chat, '5').map(({ id }) => id)).toEqual(['11']);
});

it.each([
  [pin('1', { body: '**Сбор** в  10:00' }), undefined, 'Сбор в 10:00'],
  [pin('1', { body: '', attachmentKind: 'photo' }), undefined, 'Фото'],
  [pin('1', { body: 'E2EE:abc' }), undefined, 'Зашифрованное сообщение'],
  [pin('1', { body: 'E2EE:abc' }), 'Ключ у вахтёра', 'Ключ у вахтёра'],
])('says in one line what is pinned', (pinned, decrypted, line) => {
  expect(pinnedLine(chatWith([pinned]), pinned, decrypted)).toBe(line);
});

it('leaves a deleted topic for the common view, or for the first topic where there is no common view', () => {
  const topics = ['1', '2'].map((id) => ({ id, title: id, color: '', hidden: false }));
  expect(keptTopic({ topics, allHidden: false }, '2')).toBe('2');
  expect(keptTopic({ topics, allHidden: false }, '3')).toBeNull();
  expect(keptTopic({ topics, allHidden: true }, '3')).toBe('1');
  expect(keptTopic({ topics: [], allHidden: true }, null)).toBeNull();
});
