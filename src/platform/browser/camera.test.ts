/*
 * Checks which camera `cameraConstraints` asks for, against a stubbed `navigator` that lists two
 * cameras again before each test.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { cameraConstraints } from './camera';

const plugIn = (...ids: string[]) =>
  vi.stubGlobal('navigator', {
    mediaDevices: {
      enumerateDevices: async () => [
        { kind: 'audioinput', deviceId: 'microphone' },
        ...ids.map((deviceId) => ({ kind: 'videoinput', deviceId })),
      ],
    },
  });

beforeEach(() => plugIn('left', 'right'));

test('asks for front or back if the camera reports its side', async () => {
  const byFacing = { facingMode: { ideal: 'environment' } };
  expect(await cameraConstraints('environment')).toEqual(byFacing);
  expect(await cameraConstraints('environment', { deviceId: 'left', facingMode: 'user' })).toEqual(byFacing);
});

// The search wraps round: "right" has index 1, and (1 + 1) % 2 gives 0, "left". An unplugged
// camera is not found, so -1 + 1 also gives 0.
test.each([
  ['left', 'right'],
  ['right', 'left'],
  ['unplugged', 'left'],
])('after the camera %s comes %s', async (deviceId, next) => {
  expect(await cameraConstraints('user', { deviceId })).toEqual({ deviceId: { exact: next } });
});

test('fails if there is no other camera', async () => {
  // With one camera, (0 + 1) % 1 leads back to "left" itself, so the count has to reject it.
  plugIn('left');
  await expect(cameraConstraints('user', { deviceId: 'left' })).rejects.toThrow('single_camera');
});
