/*
 * Checks which status text and which sign-in verdict the text of a connection error leads to: two
 * refused sign-ins, an unreachable network, a timeout, and an unknown text that passes through
 * unchanged.
 */
import { expect, test } from 'vitest';
import { describeSocketConnectError } from './connect-errors';

test.each([
  ['Unauthorized', 'Auth failed (401) — нет куки TavToken или неверный Bearer token', true],
  ['session_invalid', 'Auth failed (401) — нет куки TavToken или неверный Bearer token', true],
  ['xhr poll error', 'Сеть недоступна или сервер не запущен (https://api.test)', false],
  ['timeout', 'Таймаут подключения к https://api.test', false],
  ['server restarts', 'server restarts', false],
])('"%s"', (text, message, isSignInRefused) => {
  expect(describeSocketConnectError(new Error(text), 'https://api.test')).toEqual({ message, isSignInRefused });
});
