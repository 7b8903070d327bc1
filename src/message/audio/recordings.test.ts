import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { Message } from '../../core/records/message';
import { storeVoiceTranscript, resolveVoiceAudioUrl, readVoiceTranscript } from './voice-transcript';
import { barsOf, decodeWaveform } from './waveform';

vi.mock('../../config', async (actual) => ({ ...(await actual<object>()), STORAGE_ORIGIN: 'https://files.example' }));

const voice = (fields: object) => ({ id: '7', kind: 'voice', ...fields }) as Message;
const STORED = 'https://files.example/a.ogg';

beforeEach(() => {
  const stored: Record<string, string> = {};
  const methods = {
    getItem: (key: string) => stored[key] ?? null,
    setItem: (key: string, text: string) => void (stored[key] = text),
    removeItem: (key: string) => void delete stored[key],
  };
  vi.stubGlobal('localStorage', new Proxy(stored, { get: (_, key) => Reflect.get(methods, key) }));
});

afterEach(() => vi.unstubAllGlobals());

test('each bar shows the loudest moment of its part, relative to the loudest moment of all', () => {
  expect(barsOf(Float32Array.of(0.1, -0.5, 0, 0, 0.25, 0, 0.01, 0, 0), 4)).toEqual([1, 0.06, 0.5, 0.06]);
  expect(barsOf(new Float32Array(8), 2)).toEqual([0.06, 0.06]);
  expect(barsOf(Float32Array.of(1), 3)).toEqual([1, 0.06, 0.06]);
});

test('sounds are decoded one at a time, and large ones and those without an answer are skipped', async () => {
  let running = 0;
  let most = 0;
  const decodeAudioData = async () => {
    running += 1;
    most = Math.max(most, running);
    await Promise.resolve();
    running -= 1;
    return { getChannelData: () => Float32Array.of(1, 0.5) };
  };
  vi.stubGlobal('window', { addEventListener: () => {} });
  vi.stubGlobal(
    'AudioContext',
    class {
      decodeAudioData = decodeAudioData;
    },
  );
  const over = new AbortController();
  over.abort();
  vi.spyOn(AbortSignal, 'timeout').mockReturnValue(over.signal);
  vi.stubGlobal('fetch', async (url: string, { signal }: RequestInit = {}) => {
    if (url.includes('silent') && !signal?.aborted) await new Promise(() => {});
    if (url.includes('silent') || url.includes('broken')) throw new TypeError('offline');
    const bytes = url.includes('large') ? 9_000_000 : 10;
    return new Response('sound', { headers: { 'Content-Length': String(bytes) } });
  });
  const addresses = ['/a.ogg', '/b.ogg', '/large.ogg', '/broken.ogg', '/silent.ogg', 'blob:own', '/c.ogg'];
  const bars = await Promise.all(addresses.map((address) => decodeWaveform(address, 2)));
  expect(bars).toEqual([[1, 0.5], [1, 0.5], null, null, null, null, [1, 0.5]]);
  expect(most).toBe(1);
});

test('only recordings on the service’s storage can be transcribed', async () => {
  const urlOf = (url: string, more = {}) =>
    resolveVoiceAudioUrl(voice({ attachments: [{ kind: 'voice', url, ...more }] }));
  expect(await urlOf('blob:https://files.example/1', { downloadUrl: STORED })).toBe(STORED);
  await expect(urlOf('https://user:word@files.example/a.ogg')).rejects.toThrow('Аудио ещё не загружено');
  await expect(urlOf('https://files.example:8443/a.ogg')).rejects.toThrow();

  const reload = vi.fn(async () => voice({ mediaUrl: STORED }));
  expect(await resolveVoiceAudioUrl(voice({}), reload)).toBe(STORED);
  await expect(resolveVoiceAudioUrl(voice({ id: 'pending-1' }), reload)).rejects.toThrow();
  expect(reload).toHaveBeenCalledOnce();
});

test('only the transcripts of the newest messages are remembered', () => {
  for (let id = 1; id <= 203; id += 1) storeVoiceTranscript(voice({ id: String(id) }), `текст ${id}`);
  expect([1, 3, 4, 203].map((id) => readVoiceTranscript(voice({ id: String(id) })))).toEqual([
    '',
    '',
    'текст 4',
    'текст 203',
  ]);
});
