/*
 * Plays presses through `noteClick` and `whileAwaited`, and settles their loads by hand in a
 * chosen order. What matters is what the user learns: the answer, the error, or nothing when the
 * promise stays pending. The state of the opening lives in the module, so each test has to end
 * what it began.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { pause } from '../platform/browser/pause';
import { areKeysForOpening, beginOpening, endOpening, noteClick, whileAwaited } from './opening';

const control = () => ({ setAttribute() {}, removeAttribute() {} }) as unknown as Element;

/** Presses a control that loads something. The returned functions settle the load and tell what the user learns then. */
function press(pressed: Element) {
  // Must come before `whileAwaited`, which ties the opening to the control noted last.
  noteClick(pressed);
  let learnt = 'nothing';
  let answer = () => {};
  let fail = () => {};
  const answered = new Promise<string>((resolve, reject) => {
    answer = () => resolve('opened');
    fail = () => reject(new Error('lost'));
  });
  whileAwaited(() => answered).then(
    (text) => (learnt = text),
    (error: Error) => (learnt = error.message),
  );
  const learnAfter = async (settle: () => void) => {
    settle();
    await pause();
    return learnt;
  };
  return { answer: () => learnAfter(answer), fail: () => learnAfter(fail) };
}

beforeEach(() => {
  vi.stubGlobal('document', { body: control() });
  // Vitest runs a returned function after the test. `endOpening` reads `document.body`, hence the
  // stub.
  return endOpening;
});

test('of several presses on one control, the first answer counts, and of the failures only the last', async () => {
  const link = control();
  const [first, second, third] = [press(link), press(link), press(link)];
  expect(await first.fail()).toBe('nothing');
  expect(await second.answer()).toBe('opened');
  expect(await third.fail()).toBe('nothing');
  // The answer has ended the first opening, so these presses share a new one. The fourth failure
  // is not from the latest work and stays untold.
  const [fourth, fifth] = [press(link), press(link)];
  expect(await fourth.fail()).toBe('nothing');
  expect(await fifth.fail()).toBe('lost');
  expect(areKeysForOpening()).toBe(false);
});

test.each([
  ['a press on something else', () => noteClick(control())],
  ['"back", Escape, typing or a press outside the app', endOpening],
  ['a jump to a message', () => beginOpening({ takesKeys: false })],
])('%s ends an opening, and then neither an answer nor a failure is told', async (_name, goOn) => {
  // The second pass also begins while the opening of the jump may still be there, and the press
  // must replace it.
  for (const way of ['answer', 'fail'] as const) {
    const opening = press(control());
    expect(areKeysForOpening()).toBe(true);
    goOn();
    expect(areKeysForOpening()).toBe(false);
    expect(await opening[way]()).toBe('nothing');
  }
});
