import { expect, it } from 'vitest';
import { gateAfter } from './session-state';

it.each([
  ['no answer', undefined, { browser: null, phone: null, stranger: 'no-answer' }],
  ['a fault', 500, { browser: null, phone: null, stranger: 'no-answer' }],
  ['an ended session', 401, { browser: 'sign-in', phone: 'sign-in', stranger: 'sign-in' }],
  ['a refusal', 403, { browser: 'sign-in', phone: null, stranger: 'sign-in' }],
])('after %s, a known user goes on where that is right', (_answer, status, expected) => {
  expect({
    browser: gateAfter(status, { isKnown: true, hasToken: false }),
    phone: gateAfter(status, { isKnown: true, hasToken: true }),
    stranger: gateAfter(status, { isKnown: false, hasToken: false }),
  }).toEqual(expected);
});
