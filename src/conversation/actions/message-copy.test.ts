import { expect, test } from 'vitest';
import type { Message } from '../../core/records/message';
import { DECRYPTION_FAILED_TEXT } from '../../core/secret/cipher';
import { joinMessages } from './message-copy';

const message = (from: string, fields: Partial<Message>) => ({ from, kind: 'text', text: '', ...fields }) as Message;
const copy = (...messages: Message[]) => joinMessages(messages, ({ from }) => (from === 'me' ? 'Лев' : 'Анна'));

test('copied messages stand under the names of their authors', () => {
  const photo = message('them', { kind: 'photo' });
  expect(copy()).toBe('');
  expect(copy(photo)).toBe('📷 Фото');
  expect(copy({ ...photo, text: DECRYPTION_FAILED_TEXT })).toBe('📷 Фото');
  expect(copy(message('me', { text: ' Да ' }), message('me', { caption: 'Вот' }), photo)).toBe(
    'Лев:\nДа\nВот\n\nАнна:\n📷 Фото',
  );
});

test('a copied contact has its number', () => {
  const contact = { name: 'Борис', phone: '89001234567' };
  expect(copy(message('them', { kind: 'contact', contact }))).toBe('👤 Контакт: Борис, +7 900 123-45-67');
  expect(copy(message('them', { kind: 'contact', contact: {} }))).toBe('👤 Контакт');
});
