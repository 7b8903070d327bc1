import { afterEach, expect, it, vi } from 'vitest';
import { watchCallTones } from './call-tones';
import { useCallStore } from './call-store';

afterEach(() => vi.unstubAllGlobals());

it.each([
  ['rings if the only press came before this code was loaded', { hasBeenActive: true }, 2],
  ['stays silent on a page that was never pressed', { hasBeenActive: false }, 0],
  ['leaves it to the browser if that does not tell of presses', undefined, 2],
])('%s', (_, userActivation, count) => {
  const notes = vi.fn();
  const node = { connect: () => node, disconnect: () => {}, start: notes, stop: () => {} };
  const gain = { setValueAtTime: () => {}, linearRampToValueAtTime: () => {} };
  const listen = { addEventListener: () => {}, removeEventListener: () => {} };
  vi.stubGlobal('window', listen);
  vi.stubGlobal('requestIdleCallback', (task: () => void) => task());
  vi.stubGlobal('navigator', { userActivation });
  vi.stubGlobal(
    'AudioContext',
    vi.fn(function () {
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

  const stop = watchCallTones();
  useCallStore.setState({ session: { phase: 'incoming' } as never });
  expect(notes).toHaveBeenCalledTimes(count);
  stop();
  useCallStore.getState().reset();
});
