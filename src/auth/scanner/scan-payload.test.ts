/*
 * Checks the classification of scanned texts from end to end, through the real parsers and without
 * mocks. The table covers the kinds of code and their edge cases, and the last test pins down the
 * exact field list of a contact.
 */
import { expect, it } from 'vitest';
import { classifyScanPayload, type ScanResult } from './scan-payload';

const ID = 'r'.repeat(40);
/**
 * Wraps the lines in a vCard with CRLF breaks. Without the BEGIN line the parser returns null.
 */
const card = (...lines: string[]) => ['BEGIN:VCARD', ...lines, 'END:VCARD'].join('\r\n');

// In the Wi-Fi row the scanned password is `a\;b\\:c` once the string literal is read. Each
// backslash escapes the character after it, which leaves `a;b\:c`.
it.each<[text: string, expected: Partial<ScanResult>]>([
  [`https://chat.example/qr-login#request=${ID}`, { kind: 'qr-login', actions: ['approve', 'copy', 'share'] }],
  ['abcd-efgh-jk', { kind: 'pairing-code', meta: { code: 'ABCDEFGHJK' } }],
  ['HTTPS://example.com', { kind: 'url', actions: ['open-url', 'copy', 'share'] }],
  ['https://bank.example@olha.example/x', { kind: 'url', description: 'https://olha.example/x' }],
  [
    'WIFI:S:Причал;T:wpa;P:a\\;b\\\\:c;H:true;;',
    { title: 'Wi-Fi: Причал', meta: { ssid: 'Причал', password: 'a;b\\:c', security: 'WPA' } },
  ],
  ['S:Кафе;', { kind: 'wifi', description: 'Открытая сеть «Кафе»', actions: ['copy', 'share'] }],
  ['tel:+79991234567', { kind: 'tel', description: '+79991234567' }],
  ['mailto:anna@example.com?subject=1', { kind: 'mailto', description: 'anna@example.com' }],
  ['sms:?body=1', { kind: 'sms', description: 'Сообщение' }],
  ['geo:-59.93,30.31?z=12', { kind: 'geo', meta: { lat: '-59.93', lng: '30.31' } }],
  [card('N:Ладогин;Игорь;;;', 'TEL;TYPE=CELL:1', 'tel:2'), { kind: 'vcard', description: 'Игорь Ладогин' }],
  [card('FN;ENCODING=QUOTED-PRINTABLE:=D0=90=D0=BD=D0=BD=D0=B0'), { kind: 'vcard', description: 'Анна' }],
  [card('FN:Анна', ' Вересова'), { kind: 'vcard', description: 'АннаВересова' }],
  ['MECARD:N:Анна;TEL:1;TEL:2', { kind: 'mecard', description: 'Анна' }],
  ['BEGIN:VEVENT\nSUMMARY;LANGUAGE=ru:Регата: финал\nEND:VEVENT', { kind: 'calendar', description: 'Регата: финал' }],
  ['[1, 2, 3]', { kind: 'json', title: 'Массив из 3 элементов' }],
  ['{"a":1,"b":2,"c":3,"d":4,"e":5}', { kind: 'json', title: 'JSON: a, b, c, d…' }],
  ['{', { kind: 'text', fields: [{ label: 'Текст', value: '{' }] }],
])('reads %s', (text, expected) => {
  // Compares only the properties a row names. Arrays must still agree in length and order, so a
  // row with `actions` fixes the whole list.
  expect(classifyScanPayload(text)).toMatchObject(expected);
});

// "TELEX:3" must not count as a phone: after "TEL" comes "E" instead of a colon or semicolon. The
// empty "ORG:" gives no row.
it('lists all numbers of a contact and leaves out empty fields', () => {
  const { fields } = classifyScanPayload(card('FN:Анна', 'TEL:1', 'TEL;TYPE=HOME:2', 'ORG:', 'TELEX:3'));
  expect(fields).toEqual([
    { label: 'Имя', value: 'Анна' },
    { label: 'Телефон', value: '1' },
    { label: 'Телефон', value: '2' },
  ]);
});
