/*
 * Runs each kind of failed answer through `gateAfter` for three users: one already in, one only
 * remembered, and one unknown. Null means that the user goes on.
 */
import { expect, it } from 'vitest';
import { gateAfter } from './session-state';

// Only 403 separates the first two: it keeps whoever is in, but stops a remembered user at the
// start.
it.each([
  ['no answer', undefined, { inside: null, atStart: null, stranger: 'no-answer' }],
  ['a fault', 500, { inside: null, atStart: null, stranger: 'no-answer' }],
  ['an ended session', 401, { inside: 'sign-in', atStart: 'sign-in', stranger: 'sign-in' }],
  ['a locked session', 423, { inside: 'sign-in', atStart: 'sign-in', stranger: 'sign-in' }],
  ['a refusal', 403, { inside: null, atStart: 'sign-in', stranger: 'sign-in' }],
])('after %s, a known user goes on where that is right', (_answer, status, expected) => {
  expect({
    inside: gateAfter(status, { isKnown: true, isSure: true }),
    atStart: gateAfter(status, { isKnown: true, isSure: false }),
    stranger: gateAfter(status, { isKnown: false, isSure: false }),
  }).toEqual(expected);
});
