/*
 * Checks that a switch shared by named holders changes only when needed and recovers from a
 * failure.
 */
import { expect, test, vi } from 'vitest';
import { createHeldSwitch } from './held-switch';
import { pause } from './pause';

test('stays on until the last holder releases it, and switches in the order of the calls', async () => {
  const applied: boolean[] = [];
  const hold = createHeldSwitch(async (on) => {
    // Switching on takes longer than switching off.
    await pause(on ? 5 : 0);
    applied.push(on);
  });

  // All three calls update the holders before the first change runs. It finds only "upload" and
  // switches on, and the other two find nothing to do.
  await Promise.all([hold(true, 'call'), hold(true, 'upload'), hold(false, 'call')]);
  expect(applied).toEqual([true]);

  await Promise.all([hold(false, 'upload'), hold(true, 'call'), hold(false, 'call')]);
  expect(applied).toEqual([true, false]);
});

test('a failed switch throws no error, and the next call tries again', async () => {
  const apply = vi.fn().mockRejectedValueOnce(new Error('not now')).mockResolvedValue(undefined);
  const hold = createHeldSwitch(apply);
  await hold(true, 'call');
  await hold(true, 'upload');
  await hold(true, 'recording');
  // The failure leaves the switch off, so "upload" tries again and "recording" finds it on.
  expect(apply.mock.calls).toEqual([[true], [true]]);
});
