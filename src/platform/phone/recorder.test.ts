/*
 * Runs the start and stop of a recording against a mocked shell plugin, so no phone is needed.
 * Before each test the plugin is set up for a successful start, and a test then overrides only the
 * answer it is about.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { nativeStartRecording, nativeStopRecording } from './recorder';

/**
 * Vitest moves vi.mock above the imports, so the object that its factory uses must be hoisted too.
 */
const recorder = vi.hoisted(() => ({
  canRecord: vi.fn(),
  checkPermission: vi.fn(),
  requestPermission: vi.fn(),
  start: vi.fn(),
  stop: vi.fn(),
}));
vi.mock('./shell-plugins', () => ({ VoiceRecorder: recorder }));

beforeEach(() => {
  recorder.canRecord.mockResolvedValue({ value: true });
  // Not granted yet, so the start has to ask; with true here, the refused request below would
  // never be reached.
  recorder.checkPermission.mockResolvedValue({ granted: false });
  recorder.requestPermission.mockResolvedValue({ granted: true });
  recorder.start.mockResolvedValue({ started: true });
});

test('starts after the user has allowed the microphone', async () => {
  await expect(nativeStartRecording()).resolves.toBeUndefined();
});

// A rejection without a message gets a general code, while an unknown message passes through
// unchanged.
test.each([
  ['device_cannot_record', () => recorder.canRecord.mockRejectedValue(new Error('no recorder'))],
  ['microphone_permission_denied', () => recorder.requestPermission.mockRejectedValue(new Error('refused'))],
  ['native_record_start_failed', () => recorder.start.mockResolvedValue({ started: false })],
  ['device_storage_full', () => recorder.start.mockRejectedValue(new Error('write failed: ENOSPC'))],
  ['native_recorder_failed', () => recorder.start.mockRejectedValue({})],
  ['MICROPHONE_BUSY', () => recorder.start.mockRejectedValue(new Error('MICROPHONE_BUSY'))],
])('fails with %s', async (message, arrange) => {
  arrange();
  await expect(nativeStartRecording()).rejects.toThrow(message);
});

test('returns the recording as a file with whole seconds', async () => {
  recorder.stop.mockResolvedValue({ data: btoa('sound'), mimeType: 'audio/mpeg', durationMs: 400 });
  const recording = await nativeStopRecording();
  // 400 ms rounds to 0 seconds, which is raised to the minimum of 1.
  expect(recording?.duration).toBe(1);
  expect(recording?.file.name).toMatch(/^voice-\d+\.mp3$/);
  expect(recording?.file.type).toBe('audio/mpeg');
  expect(await recording?.file.text()).toBe('sound');

  // Without data the result is null, whatever the duration.
  recorder.stop.mockResolvedValue({ durationMs: 400 });
  expect(await nativeStopRecording()).toBeNull();
});
