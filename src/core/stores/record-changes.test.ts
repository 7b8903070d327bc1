/*
 * Checks which records the change registry forgets with time, by watching for which keys it
 * requests a screen.
 */
import { expect, test, vi } from 'vitest';
import { createRecordChanges } from './record-changes';

test('what changed long ago is forgotten, but no change under way', () => {
  vi.useFakeTimers({ toFake: ['Date'] });
  const screenOf = vi.fn(() => ({ read: () => undefined, show: () => {} }));
  const changes = createRecordChanges<string>(screenOf);
  changes.note('settled', () => 'Стало');
  void changes.make(['under way'], { change: () => 'Стало' }, () => new Promise(() => {}));
  vi.advanceTimersByTime(180_000);
  for (const key of ['other', 'settled', 'under way']) changes.note(key, (record) => record);
  // Noting "other" drops "settled", which therefore needs a second screen. The request of "under
  // way" never ends, so its entry stays.
  expect(screenOf.mock.calls).toEqual([['settled'], ['under way'], ['other'], ['settled']]);
  expect(changes.over('under way', 'Было')).toBe('Стало');
  vi.useRealTimers();
});
