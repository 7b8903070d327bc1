/*
 * Checks the wording of questions about messages: the box with its first state, and the line that
 * names the subject. Chats and messages are partial objects cast to the full types, so a case sets
 * few fields. Deletions and selections carry their messages, while pin questions carry an id that
 * has to be looked up.
 */
import { expect, test } from 'vitest';
import type { Chat } from '../../core/records/chat';
import type { Message } from '../../core/records/message';
import type { MessageQuestion } from '../view/conversation-state';
import { subjectOf, textsOf } from './message-questions';

const from = (author: 'me' | 'them', fields: Partial<Message> = {}) =>
  ({ id: '1', from: author, ...fields }) as Message;
const deletion = (message: Message): MessageQuestion => ({ about: 'deletion', message });
const pin: MessageQuestion = { about: 'pin', messageId: '1' };

/** The box appears only when the user may decide for others too. */
test.each<[string, Partial<Chat>, MessageQuestion, boolean, string | undefined]>([
  ['a pin between two', { kind: 'dm' }, pin, true, 'Также закрепить у собеседника'],
  ['a pin in a group', { kind: 'group', myRole: 'admin' }, pin, true, 'Также закрепить у всех участников'],
  ['a pin in the saved messages', { kind: 'dm', saved: true }, pin, false, undefined],
  ['own words in a group', { kind: 'group' }, deletion(from('me')), true, 'Также удалить у всех участников'],
  ['words of others in a group', { kind: 'group' }, deletion(from('them')), false, undefined],
  ['words of others between two', { kind: 'secret' }, deletion(from('them')), true, 'Также удалить у собеседника'],
  ['a saved message', { kind: 'dm', saved: true }, deletion(from('me')), true, undefined],
])('%s', (_case, chat, question, isForAll, box) => {
  // Only these two fields are compared. For the saved message, true without a box is the final
  // answer, with nothing to choose.
  expect(textsOf(chat as Chat, question)).toMatchObject({ isForAll, box });
});

test('a question names its message, but tells no spoiler', () => {
  const group = { kind: 'group', name: 'Сад' } as Chat;
  const subjects = [from('them', { author: 'Игорь', text: 'Ключ ||под ковриком||' }), from('me', { kind: 'voice' })];
  expect(subjects.map((message) => subjectOf(group, deletion(message)))).toEqual([
    'Игорь: Ключ …',
    expect.stringMatching(/^Вы: .*[Гг]олосовое/),
  ]);
  // The store has no such message, so the id is matched against the chat's pins, and the line
  // comes from the pin's body.
  const pinnedMessages = [{ id: '1', body: 'Ещё не загружено' }] as Chat['pinnedMessages'];
  expect(subjectOf({ ...group, pinnedMessages }, { about: 'unpin', messageId: '1' })).toBe('Ещё не загружено');
});

test('a question about one of several files tells that it is about all of them', () => {
  const attachments = [{ kind: 'file' }, { kind: 'file' }, { kind: 'photo' }] as Message['attachments'];
  // An empty chat is enough, because an own message is named 'Вы' without the chat's name. From
  // two attachments on, the files are counted by kind.
  const subjects = ['', 'Табы'].map((text) => subjectOf({} as Chat, deletion(from('me', { text, attachments }))));
  expect(subjects).toEqual(['Вы: Файл ×2, Фото', 'Вы: Файл ×2, Фото: Табы']);
});

test('a question about several messages names their authors', () => {
  const spam = from('them', { author: 'Заработок' });
  // Names keep the order of their first appearance, so the repeated author leads with 2.
  const messages = [spam, from('them', { author: 'Нина' }), spam, from('me')];
  const group = { kind: 'group', name: 'Объявления' } as Chat;
  expect(subjectOf(group, { about: 'selection', messages })).toBe('Заработок (2), Нина (1), Вы (1)');
});

test('comments of others are not counted among the messages to delete', () => {
  const comment = { parentMessageId: '7' };
  // In a channel, parentMessageId marks both as comments. The foreign one is left out of the
  // count, so the title says 1.
  const messages = [from('me', comment), from('them', comment)];
  const { title, textForAll } = textsOf({ kind: 'channel' } as Chat, { about: 'selection', messages });
  expect([title, textForAll]).toEqual(['Удалить 1 сообщ.?', expect.stringMatching(/только выбранные ваши/)]);
});
