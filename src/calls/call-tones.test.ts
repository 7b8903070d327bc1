/*
 * Checks when the ringing tone starts and stops, with counters in place of the browser's audio.
 * Each test starts watchCallTones, puts an incoming session into the store and counts the calls on
 * the fake nodes. The tests stop the watcher themselves, since the shared cleanup covers only the
 * call store, the globals and the mocks.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { useSettingsStore } from '../core/stores/settings-store';
import { watchCallTones } from './call-tones';
import { useCallStore } from './call-store';

/**
 * vi.mock moves above the imports, so the function it uses has to be created by vi.hoisted.
 */
const { loadSettings } = vi.hoisted(() => ({ loadSettings: vi.fn(() => Promise.resolve()) }));
vi.mock('../core/api/save-settings', () => ({ loadSettings }));

const [start, disconnect] = [vi.fn(), vi.fn()];

beforeEach(() => {
  // connect returns a node, so that chained connections work. All nodes share start and
  // disconnect, so the counts are totals.
  const node = { connect: () => node, disconnect, start, stop: () => {} };
  const gain = { setValueAtTime: () => {}, linearRampToValueAtTime: () => {} };
  const listen = { addEventListener: () => {}, removeEventListener: () => {} };
  vi.stubGlobal('window', listen);
  vi.stubGlobal('requestIdleCallback', (task: () => void) => task());
  vi.stubGlobal('navigator', { userActivation: { hasBeenActive: true } });
  vi.stubGlobal(
    'AudioContext',
    vi.fn(function () {
      // In any state but "running", the watcher would want no tone.
      return { ...listen, state: 'running', currentTime: 0 };
    }),
  );
  vi.stubGlobal(
    'OscillatorNode',
    vi.fn(function () {
      return node;
    }),
  );
  vi.stubGlobal(
    'GainNode',
    vi.fn(function () {
      return { ...node, gain };
    }),
  );
});

afterEach(() => {
  useCallStore.getState().reset();
  vi.unstubAllGlobals();
  vi.clearAllMocks();
});

const ring = () => useCallStore.setState({ session: { id: '1', phase: 'incoming' } as never });

// The incoming tone has two notes, each with its own oscillator, and the first round plays at
// once. This gives the 2.
it.each([
  ['rings if the only press came before this code was loaded', { hasBeenActive: true }, 2],
  ['stays silent on a page that was never pressed', { hasBeenActive: false }, 0],
  ['leaves it to the browser if that does not tell of presses', undefined, 2],
])('%s', (_, userActivation, count) => {
  vi.stubGlobal('navigator', { userActivation });
  const stop = watchCallTones();
  ring();
  expect(start).toHaveBeenCalledTimes(count);
  stop();
});

it.each([
  ['sound', { notificationSound: false }],
  ['disturbance', { doNotDisturbUntil: '2999-01-01T00:00:00.000Z' }],
])('stops ringing when it hears that the user wants no %s, as they have said on another device', async (_, wish) => {
  const { setSettings } = useSettingsStore.getState();
  setSettings({ extendedSettings: {} });
  // The new incoming id makes the watcher load the settings, so the wish arrives through the store
  // while both notes sound.
  loadSettings.mockImplementation(async () => setSettings({ extendedSettings: wish }));
  const stop = watchCallTones();
  ring();
  await vi.waitFor(() => expect(disconnect).toHaveBeenCalledTimes(2));
  stop();
  setSettings(null);
});
