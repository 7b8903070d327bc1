/*
 * Checks that texts, addresses and nested records lose their secrets but keep what helps to read a
 * log. The functions build on each other: sanitizeLogPayload hands strings that look like
 * addresses to redactUrl, and redactUrl falls back to redactSecrets when an address cannot be
 * parsed.
 */
import { describe, expect, it, vi } from 'vitest';
import { redactSecrets, redactUrl, sanitizeLogPayload } from './redact';

describe('redactSecrets', () => {
  // Rows that stay unchanged matter as much as masked ones: a code is masked only as 4 to 8
  // digits, so 482913 goes and CHAT_NOT_FOUND stays. The token with an escaped quote must vanish
  // up to its real end, without leaving the b behind.
  it.each([
    ['failed with Bearer abc.def-1/2= twice', 'failed with Bearer [redacted] twice'],
    ['TavToken=abc; theme=dark', 'TavToken=[redacted]; theme=dark'],
    ['GET /x?chat=5&sig=abc&X-Amz-Date=7 failed', 'GET /x?chat=5&sig=[redacted]&X-Amz-Date=[redacted] failed'],
    ['40{"token":"a\\"b","deviceId":"web-1"}', '40{"token":"[redacted]","deviceId":"web-1"}'],
    ['email=a@b.ru&code=482913&name=x', 'email=a@b.ru&code=[redacted]&name=x'],
    ['login=anna&password=qwerty&from=web', 'login=anna&password=[redacted]&from=web'],
    ['{"code":"CHAT_NOT_FOUND","status":404}', '{"code":"CHAT_NOT_FOUND","status":404}'],
    ['the token is missing', 'the token is missing'],
  ])('masks %j', (text, masked) => {
    expect(redactSecrets(text, 1000)).toBe(masked);
  });

  it('cuts long texts', () => {
    expect(redactSecrets('a'.repeat(2500), 2000)).toBe(`${'a'.repeat(2000)}... [truncated]`);
  });
});

describe('redactUrl', () => {
  it.each([
    ['/api/chat/search?q=cat&token=abc', '/api/chat/search?q=cat&token=%5Bredacted%5D'],
    ['/api/download?url=x&name=y', '/api/download'],
    ['https://files.example/media/1.jpg?X-Amz-Signature=abc', 'https://files.example/media/1.jpg'],
    ['https://api.example/search?q=cat', 'https://api.example/search?q=cat'],
    ['https://[broken/?sig=abc', 'https://[broken/?sig=[redacted]'],
  ])('masks %s', (url, masked) => {
    // redactUrl reads location on each call, to resolve relative addresses and to take the origin
    // off again, so the stub must come first.
    vi.stubGlobal('location', new URL('https://chat.example/m/5'));
    expect(redactUrl(url)).toBe(masked);
  });
});

describe('sanitizeLogPayload', () => {
  it('keeps the structure, without secrets, messages and lists of files', () => {
    // Names decide before values do: botToken is replaced as a whole although it holds a record,
    // and pairingCode although its value is no number. The name lastMessage is not on the lists,
    // so its fields are checked one by one.
    const payload = {
      chatId: 5,
      text: 'Привет',
      password: 'qwerty',
      botToken: { value: 'abc' },
      code: '482913',
      passcodeHash: 'abc',
      pairingCode: '52CDE7LHWF',
      hashtag: 'река',
      attachments: [1, 2, 3],
      avatarUrl: 'https://files.example/media/1.jpg?sig=abc',
      mediaKind: 'photo',
      photo: new Blob(['12345'], { type: 'image/png' }),
      lastMessage: { id: 7, body: 'Привет', replyQuote: 'Как дела?' },
    };
    expect(sanitizeLogPayload(payload)).toEqual({
      chatId: 5,
      text: '[message body omitted]',
      password: '[redacted]',
      botToken: '[redacted]',
      code: '[redacted]',
      passcodeHash: '[redacted]',
      pairingCode: '[redacted]',
      hashtag: 'река',
      attachments: '[3 item(s) omitted]',
      avatarUrl: 'https://files.example/media/1.jpg',
      mediaKind: 'photo',
      photo: '[Blob image/png 5 bytes]',
      lastMessage: { id: 7, body: '[message body omitted]', replyQuote: '[message body omitted]' },
    });
  });

  it('follows the body of a request, but no endless structure', () => {
    // The record contains itself. Levels 0 to 6 are copied and level 7 becomes the mark, without
    // which the recursion would not end.
    const body: Record<string, unknown> = { chatId: 5 };
    body.self = body;
    expect(JSON.stringify(sanitizeLogPayload({ method: 'POST', body }))).toContain('"chatId":5');
    expect(JSON.stringify(sanitizeLogPayload(body))).toContain('[max depth]');
  });
});
