/** Readers for values from requests. Clients may send any type, so nothing is trusted. */

import { badRequest } from './api-error.ts';

const MAX_ID = Number.MAX_SAFE_INTEGER;

/** Reads an id from a number or a text of digits. Undefined for all other values. */
export function readId(value: unknown): number | undefined {
  const id = typeof value === 'string' && /^\d{1,16}$/.test(value.trim()) ? Number(value) : value;
  return typeof id === 'number' && Number.isSafeInteger(id) && id > 0 && id <= MAX_ID ? id : undefined;
}

export function requireId(value: unknown, message = 'Неверный идентификатор'): number {
  const id = readId(value);
  if (id === undefined) throw badRequest(message);
  return id;
}

/** Reads the ids of a list and skips invalid entries. */
export function readIds(value: unknown): number[] {
  if (!Array.isArray(value)) return [];
  return value.map((entry) => readId(entry)).filter((id) => id !== undefined);
}

/** Reads a trimmed text and cuts it to `maxLength`. Empty if the value is no text. */
export function readText(value: unknown, maxLength = 100_000): string {
  return typeof value === 'string' ? value.trim().slice(0, maxLength) : '';
}

/**
 * Reads a text that a user has written, with its spaces. A text that is too long is refused: cutting it would delete a
 * part of the user's text. `name` is the first word of the refusal.
 */
export function readWritten(value: unknown, name: string, maxLength: number): string {
  if (typeof value !== 'string') return '';
  if (value.length > maxLength) throw badRequest(`${name}: не больше ${maxLength.toLocaleString('ru-RU')} знаков`);
  return value;
}

export function requireText(value: unknown, message: string, maxLength?: number): string {
  const text = readText(value, maxLength);
  if (!text) throw badRequest(message);
  return text;
}

export function readTime(value: unknown): string | undefined {
  const time = typeof value === 'string' || typeof value === 'number' ? new Date(value) : undefined;
  return time && Number.isFinite(time.getTime()) ? time.toISOString() : undefined;
}

/** Reads a whole number with a limit, for example for page sizes. */
export function readCount(value: unknown, fallback: number, max: number): number {
  const count = Math.floor(Number(value));
  return Number.isFinite(count) && count > 0 ? Math.min(count, max) : fallback;
}

export function isRecord(value: unknown): value is Record<string, unknown> {
  return typeof value === 'object' && value !== null && !Array.isArray(value);
}
