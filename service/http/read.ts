/** Readers of request values: what a client sends is never trusted to have the right shape. */

import { badRequest } from './api-error.ts';

const MAX_ID = Number.MAX_SAFE_INTEGER;

/** An id from a number or a text of digits; undefined for anything else. */
export function readId(value: unknown): number | undefined {
  const id = typeof value === 'string' && /^\d{1,16}$/.test(value.trim()) ? Number(value) : value;
  return typeof id === 'number' && Number.isSafeInteger(id) && id > 0 && id <= MAX_ID ? id : undefined;
}

export function requireId(value: unknown, message = 'Неверный идентификатор'): number {
  const id = readId(value);
  if (id === undefined) throw badRequest(message);
  return id;
}

/** The ids of a list; entries that are none are left out. */
export function readIds(value: unknown): number[] {
  if (!Array.isArray(value)) return [];
  return value.map((entry) => readId(entry)).filter((id) => id !== undefined);
}

/** A trimmed text, cut to a length; empty for anything that is no text. */
export function readText(value: unknown, maxLength = 100_000): string {
  return typeof value === 'string' ? value.trim().slice(0, maxLength) : '';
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

/** A whole number within limits, for page sizes and the like. */
export function readCount(value: unknown, fallback: number, max: number): number {
  const count = Math.floor(Number(value));
  return Number.isFinite(count) && count > 0 ? Math.min(count, max) : fallback;
}

export function isRecord(value: unknown): value is Record<string, unknown> {
  return typeof value === 'object' && value !== null && !Array.isArray(value);
}
