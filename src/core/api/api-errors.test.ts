import { describe, expect, it, vi } from 'vitest';
import type { Chat } from '../records/chat';
import { useChatStore } from '../stores/chat-store';
import { accountBlockFromError, accountChangedError, reportBotRequestError } from './api-errors';

describe('accountBlockFromError', () => {
  const refusal = (status: number, data: unknown) => ({ response: { status, data } });

  it('reads the first ban, with texts for blank labels', () => {
    const ban = { typeLabel: ' ', reasonLabel: ' Спам ', details: '', expiresAt: '2025-12-01' };
    expect(accountBlockFromError(refusal(423, { data: { blocked: true, bans: [ban, {}] } }))).toEqual({
      typeLabel: 'Доступ к аккаунту ограничен',
      reasonLabel: 'Спам',
      details: undefined,
      expiresAt: '2025-12-01',
    });
    expect(accountBlockFromError(refusal(423, { blocked: true }))?.reasonLabel).toBe('Аккаунт временно недоступен');
  });

  it.each([
    ['another status', refusal(403, { blocked: true })],
    ['a locked session', refusal(423, { message: 'Locked' })],
    ['an error without a reply', Object.assign(new Error('423'), { status: 423 })],
    ['nothing', null],
  ])('is not fooled by %s', (_case, error) => {
    expect(accountBlockFromError(error)).toBeNull();
  });
});

describe('reportBotRequestError', () => {
  it.each<[path: string, message: string, text: string | undefined, isReported: boolean]>([
    ['/bots/5/join', 'Ошибка', undefined, true],
    ['/messages/7/buttons', 'Ошибка', undefined, true],
    ['/chats/1/messages', 'Ошибка', ' /start now', true],
    ['/chats/2/messages', 'Ошибка', 'Привет', true],
    ['/chats/1/messages', 'Ошибка', '/started', false],
    ['/chats/1/read', 'BOT_BLOCKED', undefined, true],
    ['/chats/1/read', 'Этот бот выключен', undefined, true],
    ['/bottles', 'Ошибка', undefined, false],
  ])('%s, "%s", text %j: %j', (path, message, text, isReported) => {
    useChatStore.setState({ chats: [{ id: '2', kind: 'bot' } as Chat] });
    const print = vi.spyOn(console, 'error').mockImplementation(() => {});
    const error = new Error(message);
    reportBotRequestError('post', path, error, { body: text });
    reportBotRequestError('post', path, error, { body: text });
    expect(print).toHaveBeenCalledTimes(isReported ? 1 : 0);
  });

  it('reports no secrets and no calls of another account', () => {
    const print = vi.spyOn(console, 'error').mockImplementation(() => {});
    reportBotRequestError('GET', '/bots', accountChangedError());
    const error = { status: 400, code: 'X', message: 'Bearer abc at https://bots.example/bot/123:secret' };
    reportBotRequestError('GET', 'https://api.example/v2/chat/bot/123:secret/getMe?a=1', error);
    expect(print.mock.calls).toEqual([
      [
        '[Таво.Чат] Ошибка бота',
        { method: 'GET', path: '/bot/[redacted]/getMe', status: 400, code: 'X', message: 'Bearer [redacted] at [URL]' },
      ],
    ]);
  });
});
