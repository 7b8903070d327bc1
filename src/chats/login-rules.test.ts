/*
 * Checks how typed text is reduced to a login, and which fault is named first.
 */
import { expect, it } from 'vitest';
import { findLoginFault, sanitizeLoginInput } from './login-rules';

it.each([
  ['Team-1.G', 'team1.g'],
  ['@Tavolen_x', 'tavolen_x'],
  ['Мой чат', ''],
  ['a b.c_9!', 'ab.c_9'],
])('keeps of "%s" what a login may hold', (typed, kept) => {
  expect(sanitizeLoginInput(typed)).toBe(kept);
});

it.each([
  ['tavolen.g', 'Логин не может начинаться с «tavolen»'],
  ['@tavolen', 'Login: только a-z, 0-9, _ и .'],
  ['группа', 'Login: только a-z, 0-9, _ и .'],
  ['my_tavolen.g', undefined],
  ['olha.g', undefined],
])('says what is wrong with "%s"', (login, fault) => {
  expect(findLoginFault(login)).toBe(fault);
});
