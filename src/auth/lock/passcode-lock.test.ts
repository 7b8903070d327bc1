/*
 * Tests how the passcode lock stores its code, counts wrong attempts and decides whether to start
 * locked. A fake clock and a map behind `localStorage` replace the real ones. Each call of
 * `start()` loads the modules anew while the map and the clock stay as they are, so calling it
 * again within a test acts as a restart. The map is emptied before each test.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest';

const stored = new Map<string, string>();
const NOW = Date.parse('2025-06-01T12:00:00Z');

beforeEach(() => {
  vi.useFakeTimers({ now: NOW });
  stored.clear();
  // A new object for each test, so a spy on its `setItem` does not reach the next one.
  vi.stubGlobal('localStorage', {
    getItem: (key: string) => stored.get(key) ?? null,
    setItem: (key: string, value: string) => void stored.set(key, value),
    removeItem: (key: string) => void stored.delete(key),
  });
});

/** A new start of the app, which keeps only what was stored. */
async function start() {
  // The lock store reads `enabled` and `locked` only when its module is evaluated. Without the
  // reset, the second import would return the old state.
  vi.resetModules();
  return { ...(await import('./passcode-lock')), ...(await import('./lock-store')) };
}

it('recognises the code, but stores neither the code nor a digest that another device could share', async () => {
  const lock = await start();
  await lock.setPasscode('1234');
  const first = stored.get('chat-secure:chat-app-lock') ?? '';
  // The same code again must produce a different record.
  await lock.setPasscode('1234');
  expect(stored.get('chat-secure:chat-app-lock')).not.toBe(first);
  expect([...stored.values()].join()).not.toContain('1234');
  expect([await lock.verifyPasscode('1234'), await lock.verifyPasscode('1243')]).toEqual([true, false]);

  // A record with a salt but nothing to compare against counts as no passcode, and must not make
  // the check throw.
  stored.set('chat-secure:chat-app-lock', '{"salt":"ab"}');
  expect(await lock.verifyPasscode('1234')).toBe(false);
  expect(await lock.getLockConfig()).toEqual({ enabled: false, lockAfterMs: 0 });
});

it('refuses a passcode of which the next start would not know, because the storage is full', async () => {
  const lock = await start();
  vi.spyOn(localStorage, 'setItem').mockImplementation((key, value) => {
    if (!key.startsWith('chat-secure:')) throw new DOMException('', 'QuotaExceededError'); // A phone keeps the code elsewhere.
    stored.set(key, value);
  });
  await expect(lock.setPasscode('1234')).rejects.toThrow();
  // The record's own key could still be written, so a failed `setPasscode` must not leave a usable
  // code behind.
  expect([await lock.verifyPasscode('1234'), lock.isLockEnabledSync()]).toEqual([false, false]);
});

it('blocks wrong codes for longer and longer, also after restarts and with new passcodes', async () => {
  const lockouts = new Map<number, number>();
  for (let attempt = 1; attempt <= 72; attempt += 1) {
    const lock = await start();
    lockouts.set(attempt, lock.registerFailedPasscode() / 1000);
    // Removing the passcode must keep the count: attempt 5 still gives 30 seconds, not 0.
    if (attempt === 4) await lock.disablePasscode();
  }
  // Mostly the two ends of each step: 5 and 9 give 30 seconds, 10 begins the next. Attempt 20
  // stands alone with 600, because 21 already gives 3600.
  const steps = [1, 2, 3, 4, 5, 9, 10, 14, 15, 19, 20, 21, 50, 51, 70, 71, 72];
  expect(steps.map((attempt) => lockouts.get(attempt))).toEqual([
    0, 0, 15, 15, 30, 30, 60, 60, 300, 300, 600, 3600, 3600, 10_800, 10_800, 21_600, 21_600,
  ]);

  const lock = await start();
  // Attempt 72 blocked for 21,600 seconds, so one second is left.
  vi.advanceTimersByTime(21_599_000);
  expect(lock.getPasscodeLockoutRemaining()).toBe(1000);
  vi.advanceTimersByTime(1000);
  expect(lock.getPasscodeLockoutRemaining()).toBe(0);
  lock.clearFailedPasscode();
  expect(lock.registerFailedPasscode()).toBe(0);
});

it('does not lengthen a lockout when the clock is set back', async () => {
  const lock = await start();
  for (let attempt = 0; attempt < 3; attempt += 1) lock.registerFailedPasscode();
  vi.setSystemTime(NOW - 86_400_000);
  expect(lock.getPasscodeLockoutRemaining()).toBe(15_000);
  // Capping the remaining time would not be enough. The stored end would still lie a day ahead,
  // and the cap would give 15,000 again.
  vi.advanceTimersByTime(15_000);
  expect(lock.getPasscodeLockoutRemaining()).toBe(0);
});

describe('the app starts', () => {
  it.each([
    ['unlocked within the delay', 60_000, 59_999, false],
    ['locked after the delay', 60_000, 60_000, true],
    ['locked without a delay', 0, 0, true],
  ])('%s', async (_case, delay, away, isLocked) => {
    // Nothing else marks the app as used here, so the delay counts from setting the passcode. At
    // exactly 60,000 ms it is over.
    await (await start()).setPasscode('1234', delay);
    vi.advanceTimersByTime(away);
    expect((await start()).useLockStore.getState().locked).toBe(isLocked);
  });

  it('locked when the clock shows a time long before the last use', async () => {
    await (await start()).setPasscode('1234', 60_000);
    // One second back is tolerated, but a clock at zero is not.
    vi.setSystemTime(NOW - 1000);
    expect((await start()).useLockStore.getState().locked).toBe(false);
    vi.setSystemTime(0);
    expect((await start()).useLockStore.getState().locked).toBe(true);
  });

  it('locked when it was left locked, however recently', async () => {
    const lock = await start();
    await lock.setPasscode('1234', 60_000);
    // The store was created before the passcode was set, and `lock()` does nothing while `enabled`
    // is false.
    lock.useLockStore.getState().setEnabled(true);
    lock.useLockStore.getState().lock();
    expect((await start()).useLockStore.getState().locked).toBe(true);
  });

  it.each([
    ['chat-lock-after', 'soon'],
    ['chat-lock-last-active', ''],
  ])('locked when %s cannot be read', async (key, damaged) => {
    await (await start()).setPasscode('1234', 60_000);
    // No time has passed, so with readable values the app would start unlocked.
    stored.set(key, damaged);
    expect((await start()).useLockStore.getState().locked).toBe(true);
  });
});
