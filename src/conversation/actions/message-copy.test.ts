/*
 * Checks the text that copying messages produces: author names, the fallback to a kind label, and
 * the way phone numbers of contacts are written.
 */
import { expect, test } from 'vitest';
import type { Message } from '../../core/records/message';
import { DECRYPTION_FAILED_TEXT } from '../../core/secret/cipher';
import { joinMessages } from './message-copy';

const message = (from: string, fields: Partial<Message>) => ({ from, kind: 'text', text: '', ...fields }) as Message;
/**
 * Names depend only on `from`, so two messages in a row from 'me' form one run under one name.
 */
const copy = (...messages: Message[]) => joinMessages(messages, ({ from }) => (from === 'me' ? 'Лев' : 'Анна'));

test('copied messages stand under the names of their authors', () => {
  const photo = message('them', { kind: 'photo' });
  expect(copy()).toBe('');
  expect(copy(photo)).toBe('📷 Фото');
  // The failure text of decryption must not be copied as if somebody had written it; the kind
  // label stands in.
  expect(copy({ ...photo, text: DECRYPTION_FAILED_TEXT })).toBe('📷 Фото');
  expect(copy(message('me', { text: ' Да ' }), message('me', { caption: 'Вот' }), photo)).toBe(
    'Лев:\nДа\nВот\n\nАнна:\n📷 Фото',
  );
});

// An eleven-digit number with a leading 8 gets +7 and groups, a longer foreign one only a plus.
// Extensions, lists and short numbers stay as written.
test.each([
  ['89001234567', '+7 900 123-45-67'],
  ['491701234567', '+491701234567'],
  ['123-45-67 доб. 203', '123-45-67 доб. 203'],
  ['2-34-56, 2-34-57', '2-34-56, 2-34-57'],
  ['112', '112'],
])('a copied contact with the number %s has %s', (phone, shown) => {
  const contact = { name: 'Борис', phone };
  expect(copy(message('them', { kind: 'contact', contact }))).toBe(`👤 Контакт: Борис, ${shown}`);
});

test('a copied contact without details has its kind', () => {
  expect(copy(message('them', { kind: 'contact', contact: {} }))).toBe('👤 Контакт');
});
