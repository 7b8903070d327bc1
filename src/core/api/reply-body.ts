/** Reads the bodies of replies: the results in their envelope, and the texts of refusals. */

import { asRecord } from '../text/values';
import type { HttpReply } from './api-errors';

const PROXY_LIMIT = /request entity too large|client_max_body_size|nginx|payload too large/i;

/** The result inside an envelope {data, status or message}. A body without an envelope is the result itself. */
export function unwrapEnvelope(body: unknown): unknown {
  if (Array.isArray(body) || typeof body === 'string') return body;
  const record = asRecord(body);
  return 'data' in record && ('status' in record || 'message' in record) ? record.data : record;
}

/** The result from a service that always puts results under `data`. */
export function unwrapOnce(body: unknown): unknown {
  const record = asRecord(body);
  return 'data' in record ? record.data : body;
}

/**
 * Fails if an answer lacks what was asked for. Whoever changes what is stored and sends it back would otherwise begin with
 * nothing, and delete the rest.
 */
export function required<T>(found: T | null | undefined): T {
  if (found === null || found === undefined) throw new Error('The answer lacks what was asked for');
  return found;
}

/** Describes a refusal with the first of these fields that has a text. */
export const describeBy =
  (...fields: string[]) =>
  ({ status, data }: HttpReply): string =>
    readRefusalText(data, fields) ?? `HTTP ${status}`;

/** The text of a refusal, if it has one. */
export function readRefusalText(record: unknown, names: readonly string[]): string | undefined {
  const texts = names.map((name) => asRecord(record)[name]);
  return texts.find((text): text is string => typeof text === 'string' && text.trim() !== '');
}

/** The reply if it is text for people, and not an HTML page. */
export function readPlainText(body: unknown): string | undefined {
  return typeof body === 'string' && body.trim() && !isWebPage(body) ? body : undefined;
}

/** The services never answer with a web page. */
export const isWebPage = (body: unknown): boolean => typeof body === 'string' && body.trimStart().startsWith('<');

/** Whether somebody on the way has answered, such as a proxy. The service itself may be out of reach then. */
export const isFromGateway = ({ status, data }: HttpReply): boolean =>
  [502, 503, 504].includes(status) || isWebPage(data);

/** The status of a service that may refuse everything now. This neither proves nor disproves that it can be used. */
export const OVERLOADED = 429;

/** The message for a file that a proxy has refused. `limit` is the size that the proxy should allow. */
export function describeProxyLimit(status: number | undefined, body: unknown, limit: string): string | undefined {
  if (status !== 413 || typeof body !== 'string' || !PROXY_LIMIT.test(body)) return undefined;
  return [
    'Не удалось прикрепить файлы:',
    '',
    '• Прокси отклонил загрузку: nginx вернул 413 Request Entity Too Large.',
    `Увеличьте client_max_body_size на сервере до ${limit} и повторите отправку.`,
  ].join('\n');
}

export function describeStatus(status: number): string {
  return status >= 500 ? `Ошибка сервера (${status}). Сервер не передал описание причины.` : `HTTP ${status}`;
}
