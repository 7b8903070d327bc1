import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import installChunkRecovery from './chunk-recovery';

class Script {
  constructor(readonly src: string) {}
}

/** A page of which only its address, its storage and its listeners exist. */
function openPage({ address = 'https://chat.test/m/17?a=1', lastReload = '', isOnline = true, shell = {} } = {}) {
  const replace = vi.fn<(url: URL) => void>();
  const listeners = new Map<string, (event: object) => void>();
  const url = new URL(address);
  vi.stubGlobal('HTMLScriptElement', Script);
  vi.stubGlobal('navigator', { onLine: isOnline });
  vi.stubGlobal('location', { href: url.href, origin: url.origin, replace });
  vi.stubGlobal('sessionStorage', { getItem: () => lastReload, setItem: vi.fn() });
  vi.stubGlobal('window', { addEventListener: listeners.set.bind(listeners) });
  vi.stubGlobal('androidBridge', undefined);
  for (const [name, value] of Object.entries(shell)) vi.stubGlobal(name, value);
  installChunkRecovery();
  return {
    fail: (event: string, detail: object) => listeners.get(event)?.(detail),
    reloads: () => replace.mock.calls.map(([target]) => target.href),
  };
}

const NOW = 1_800_000_000_000;
const LOST_SCRIPT = { target: new Script('https://chat.test/assets/index-abc.js') };

beforeEach(() => void vi.useFakeTimers({ now: NOW }));
afterEach(() => void vi.useRealTimers());

test('two lost files cause one reload that leaves its time in the address', () => {
  const page = openPage();
  page.fail('error', LOST_SCRIPT);
  page.fail('vite:preloadError', {});
  expect(page.reloads()).toEqual([`https://chat.test/m/17?a=1&__talchat_reload=${NOW}`]);
});

test.each([
  ['a script of the app', 'error', LOST_SCRIPT, 1],
  ['a script of another site', 'error', { target: new Script('https://other.test/assets/a.js') }, 0],
  ['another script of this site', 'error', { target: new Script('https://chat.test/push-worker.js') }, 0],
  [
    'a part that was asked for',
    'unhandledrejection',
    { reason: new TypeError('Failed to fetch dynamically imported module: x') },
    1,
  ],
  [
    'a failure that only names itself',
    'error',
    { error: Object.assign(new Error('x'), { name: 'ChunkLoadError' }) },
    1,
  ],
  ['a failure told as text', 'error', { message: 'Uncaught Error: loading chunk 17 failed.' }, 1],
  ['a fault of the app', 'error', { error: new TypeError('x is undefined') }, 0],
  ['a rejection without a reason', 'unhandledrejection', { reason: undefined }, 0],
])('%s', (_name, event, detail, reloads) => {
  const page = openPage();
  page.fail(event, detail);
  expect(page.reloads()).toHaveLength(reloads);
});

test.each([
  ['30 s after the last reload', { lastReload: String(NOW - 30_000) }, 0],
  ['61 s after it', { lastReload: String(NOW - 61_000) }, 1],
  [
    '30 s after it, known from the address alone',
    { address: `https://chat.test/?__talchat_reload=${NOW - 30_000}` },
    0,
  ],
  ['with damaged memory', { lastReload: 'soon' }, 1],
  ['without a network', { isOnline: false }, 0],
  ['inside the phone shell', { shell: { androidBridge: {} } }, 0],
])('a lost file %s', (_name, options, reloads) => {
  const page = openPage(options);
  page.fail('error', LOST_SCRIPT);
  expect(page.reloads()).toHaveLength(reloads);
});
