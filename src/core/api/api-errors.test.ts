import { describe, expect, it, vi } from 'vitest';
import type { Chat } from '../records/chat';
import { useChatStore } from '../stores/chat-store';
import {
  accountBlockFromError,
  accountChangedError,
  ApiError,
  isRefused,
  isUnanswered,
  reportBotRequestError,
  unansweredError,
} from './api-errors';

it.each<[failure: string, error: unknown, judgement: { isRefused: boolean; mayBeDone: boolean }]>([
  ['no network', unansweredError('ERR_NETWORK'), { isRefused: false, mayBeDone: true }],
  ['no answer over the socket', new Error('Socket disconnected'), { isRefused: false, mayBeDone: true }],
  ['a failure without a status', new ApiError('', 0), { isRefused: false, mayBeDone: true }],
  ['too slow', new ApiError('', 408), { isRefused: false, mayBeDone: true }],
  ['overloaded', new ApiError('', 429), { isRefused: false, mayBeDone: false }],
  ['a fault of the service', new ApiError('', 500), { isRefused: false, mayBeDone: true }],
  ['a gateway without the service', { response: { status: 502 } }, { isRefused: false, mayBeDone: true }],
  ['a wrong request', new ApiError('', 400), { isRefused: true, mayBeDone: false }],
  ['forbidden', new ApiError('', 403), { isRefused: true, mayBeDone: false }],
  ['gone', new ApiError('', 404), { isRefused: true, mayBeDone: false }],
])('%s: refused or passing, surely undone or not', (_failure, error, judgement) => {
  expect({ isRefused: isRefused(error), mayBeDone: isUnanswered(error) }).toEqual(judgement);
});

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
