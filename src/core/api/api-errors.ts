/** The errors of requests, and how to read them. */

import { isPassingStatus } from '../passing-status';
import type { AccountBlock } from '../records/user';
import { useChatStore } from '../stores/chat-store';
import { redactSecrets } from '../text/redact';
import { asRecord, isRecord } from '../text/values';

/** The answer of a service. */
export interface HttpReply {
  status: number;
  /** The parsed body, or its text if it is not JSON. */
  data: unknown;
  /** How long the service wants to be left alone, from the header "Retry-After". */
  retryAfterMs?: number;
}

/** The error of every failed request, over HTTP and over the socket. `message` is for the user. */
export class ApiError extends Error {
  /** The HTTP status of a refusal. Missing when there was no answer. */
  readonly status: number | undefined;
  /** The service's code for the refusal, or the reason why there was no answer. */
  readonly code: string | undefined;
  readonly response: HttpReply | undefined;

  constructor(
    message: string,
    status?: number,
    code?: unknown,
    details: { response?: HttpReply; cause?: unknown } = {},
  ) {
    super(message, { cause: details.cause });
    this.name = code === 'ERR_CANCELED' ? 'AbortError' : 'ApiError';
    this.status = status;
    this.code = code ? String(code) : undefined;
    this.response = details.response;
  }
}

/** The messages for requests without an answer, by the code of the error. */
const SILENCE = {
  ERR_NETWORK: 'Ошибка сети',
  ERR_TIMEOUT: 'Сервер не ответил вовремя',
  ERR_CANCELED: 'Запрос отменён',
};

/** The error of a request without an answer. */
export const unansweredError = (code: keyof typeof SILENCE, cause?: unknown): ApiError =>
  new ApiError(SILENCE[code], undefined, code, { cause });

/** The error of a request that would go out in another user's name. */
export const accountChangedError = () => new DOMException('Request account changed', 'AbortError');

/** The HTTP status of a failed request. Undefined when there was no answer. */
export function errorStatus(error: unknown): number | undefined {
  const { status, response } = asRecord(error);
  return Number(asRecord(response).status ?? status) || undefined;
}

/** How long an overloaded service wants to be left alone. 0 if it has not said so. */
export const retryAfterMs = (error: unknown): number => Number(asRecord(asRecord(error).response).retryAfterMs) || 0;

/**
 * Whether the service has decided against the request. Any other failure passes by itself: there is no connection, or the
 * service is in trouble or overloaded. Then the same request can succeed later.
 */
export function isRefused(error: unknown): boolean {
  const status = errorStatus(error);
  return status !== undefined && !isPassingStatus(status);
}

/** Whether the service may have done its work although the request failed. An overloaded service has not begun. */
export const isUnanswered = (error: unknown): boolean => !isRefused(error) && errorStatus(error) !== 429;

/** The message of an error if it is meant for the user, else the fallback. Technical messages are in English. */
export function messageOf(error: unknown, fallback: string): string {
  // The browser's own errors may be in the user's language.
  const isFromBrowser = error instanceof TypeError || error instanceof DOMException;
  const { message } = asRecord(error);
  return typeof message === 'string' && !isFromBrowser && /[а-яё]/i.test(message) ? message : fallback;
}

/** Whether a 423 means that the account is blocked. Then the session stays. */
export function isBlockedAccountPayload(body: unknown): boolean {
  return blockRecord(body).blocked === true;
}

/** The reason why the account is blocked. Null for other errors. */
export function accountBlockFromError(error: unknown): AccountBlock | null {
  const body = asRecord(asRecord(error).response).data;
  if (errorStatus(error) !== 423 || !isBlockedAccountPayload(body)) return null;
  const { bans } = blockRecord(body);
  const ban = asRecord(Array.isArray(bans) ? bans[0] : null);
  return {
    typeLabel: trimmed(ban.typeLabel) ?? 'Доступ к аккаунту ограничен',
    reasonLabel: trimmed(ban.reasonLabel) ?? 'Аккаунт временно недоступен',
    details: trimmed(ban.details),
    expiresAt: trimmed(ban.expiresAt),
  };
}

const reported = new WeakSet<object>();

/** Writes errors of bots to the console, for their developers. Each error is written once. */
export function reportBotRequestError(method: string, url: string, error: unknown, requestBody?: unknown): void {
  if (typeof error !== 'object' || error === null || reported.has(error) || isCancelled(error)) return;
  const body = asRecord(asRecord(asRecord(error).response).data);
  const path = url
    .replace(/[?].*$/s, '')
    .replace(/^https?:\/\/[^/]*/i, '')
    .replace(/^\/(?:api|v2)\/chat(?=\/|$)/, '');
  const chatId = /^\/chats\/([^/]+)/.exec(path)?.[1];
  const message = String(body.message || (error as Error).message || error);
  if (!isBotFailure(path, chatId, message, asRecord(requestBody).body)) return;

  reported.add(error);
  const { code, name } = error as { code?: unknown; name?: unknown };
  console.error('[Таво.Чат] Ошибка бота', {
    method: method.toUpperCase(),
    path: redactBotText(path),
    ...(chatId && { chatId }),
    status: errorStatus(error),
    code: redactBotText(String(asRecord(body.data).code ?? body.code ?? code ?? name ?? '')),
    message: redactBotText(message),
  });
}

function isBotFailure(path: string, chatId: string | undefined, message: string, text: unknown): boolean {
  if (/^\/bots?(?:\/|$)/.test(path) || /^\/messages\/[^/]+\/buttons\/?$/.test(path)) return true;
  if (/\bBOT_[A-Z_]+|бот/i.test(message)) return true;
  if (!chatId) return false;
  const isStart = typeof text === 'string' && /^\s*\/start(?:\s|$)/.test(text);
  return isStart || useChatStore.getState().chats.some((chat) => chat.id === chatId && chat.kind === 'bot');
}

const redactBotText = (text: string) =>
  redactSecrets(text.replace(/\/bot\/[^/\s]+/gi, '/bot/[redacted]').replace(/https?:\/\/\S+/gi, '[URL]'), 1000);

function isCancelled(error: object): boolean {
  const { name, message, code } = error as { name?: unknown; message?: unknown; code?: unknown };
  return code === 'ERR_CANCELED' || (name === 'AbortError' && message === 'Request account changed');
}

function blockRecord(body: unknown): Record<string, unknown> {
  const record = asRecord(body);
  return isRecord(record.data) ? record.data : record;
}

function trimmed(value: unknown): string | undefined {
  return (typeof value === 'string' && value.trim()) || undefined;
}
