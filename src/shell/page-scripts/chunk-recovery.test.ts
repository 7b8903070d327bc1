/*
 * Builds a page from stubbed globals, installs the recovery in it and fires failures at the
 * listeners that it registered. The result of a case is the list of addresses given to
 * `location.replace`. The clock is faked, so the pause after a reload and the repeated tries can
 * be checked to the second.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import installChunkRecovery from './chunk-recovery';

const ENTRY = '/assets/index-old.js';
const SAME_RELEASE = `<script id="talchat-chunk-recovery"></script><script src="${ENTRY}"></script>`;
/**
 * Turns `index-old.js` into `index-new.js`. The document then lacks the address of the running
 * entry script, which is how the recovery recognises another release.
 */
const NEW_RELEASE = SAME_RELEASE.replace('old', 'new');

/**
 * `src` is absolute, as in a browser, while `getAttribute` returns the path as written in the
 * HTML. The recovery needs both: the first to compare origins, the second to search the fetched
 * document.
 */
class Script {
  dataset = {};
  constructor(readonly src: string) {}
  getAttribute = () => this.src.replace('https://chat.test', '');
}
class Link {
  constructor(
    readonly href: string,
    readonly dataset = {},
  ) {}
}

/** A page that has only an address, a storage, listeners and two scripts. The first one comes from an antivirus program. */
function openPage({
  address = 'https://chat.test/m/17?a=1',
  lastReload = '',
  document = NEW_RELEASE as string | null,
  shell = {},
} = {}) {
  const replace = vi.fn<(url: URL) => void>();
  // Holds one listener for each event name. A second one for the same name would replace the
  // first.
  const listeners = new Map<string, (event: object) => void>();
  const url = new URL(address);
  // `fetch` reads the document from this object at each call, so a test can change what the host
  // serves while the page is open.
  const host = { document };
  const use = { title: '', isHeld: false };
  vi.stubGlobal('HTMLScriptElement', Script);
  vi.stubGlobal('HTMLLinkElement', Link);
  vi.stubGlobal('document', {
    scripts: [new Script('https://guard.test/check.js'), new Script(`https://chat.test${ENTRY}`)],
    // Ignores the selector. The checkbox has a value although nobody typed anything, so it must
    // not count as a filled-in form.
    querySelectorAll: () => [
      { type: 'checkbox', value: 'on' },
      { type: 'text', value: use.title },
    ],
  });
  vi.stubGlobal('fetch', async () => {
    if (host.document === null) throw new TypeError('Failed to fetch');
    return new Response(host.document);
  });
  vi.stubGlobal('location', { href: url.href, origin: url.origin, replace });
  vi.stubGlobal('sessionStorage', { getItem: () => lastReload, setItem: vi.fn() });
  // Like the real method, returns false when a listener has cancelled the event. Here, that means
  // something holds the page open.
  const dispatchEvent = ({ type }: Event) => !(type === 'beforeunload' && use.isHeld);
  vi.stubGlobal('window', { addEventListener: listeners.set.bind(listeners), dispatchEvent });
  // A page has no bridge by default. The entries of `shell` are stubbed after this and so replace
  // it.
  vi.stubGlobal('androidBridge', undefined);
  for (const [name, value] of Object.entries(shell)) vi.stubGlobal(name, value);
  installChunkRecovery();
  return {
    host,
    use,
    fail: (event: string, detail: object) => listeners.get(event)?.(detail),
    async reloads() {
      // Moves the clock by nothing, but lets the pending promises settle, so that the check of the
      // new document is over before the reloads are counted.
      await vi.advanceTimersByTimeAsync(0);
      return replace.mock.calls.map(([target]) => target.href);
    },
  };
}

const NOW = 1_800_000_000_000;
const LOST_ENTRY = { target: new Script(`https://chat.test${ENTRY}`) };

beforeEach(() => void vi.useFakeTimers({ now: NOW }));
afterEach(() => void vi.useRealTimers());

// The second failure finds the recovery busy, because the first one sets that flag before it waits
// for the document.
test('two missing files cause one reload, which writes its time into the address', async () => {
  const page = openPage();
  page.fail('chat-part-lost', {});
  page.fail('error', LOST_ENTRY);
  expect(await page.reloads()).toEqual([`https://chat.test/m/17?a=1&__talchat_reload=${NOW}`]);
});

// The last column is the number of reloads expected with a newer release on the host. The zeros
// therefore come from the kind of failure and not from the document.
test.each([
  ['a script of the app', 'error', LOST_ENTRY, 1],
  ['a part of the app', 'chat-part-lost', {}, 1],
  ['a style file of the app', 'error', { target: new Link('https://chat.test/assets/a.css') }, 1],
  ['styles that are asked for again', 'error', { target: new Link('https://chat.test/assets/a.css', { part: '' }) }, 0],
  ['a font', 'error', { target: new Link('https://chat.test/assets/a.woff2') }, 0],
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
])('%s', async (_name, event, detail, reloads) => {
  const page = openPage();
  page.fail(event, detail);
  expect(await page.reloads()).toHaveLength(reloads);
});

// The pause lasts 60 s, so 30 s is too early and 61 s is enough. The text "soon" is not a number
// and counts as time 0, which is long ago.
test.each([
  ['30 s after the last reload', { lastReload: String(NOW - 30_000) }, 0],
  ['61 s after it', { lastReload: String(NOW - 61_000) }, 1],
  [
    '30 s after it, known from the address alone',
    { address: `https://chat.test/?__talchat_reload=${NOW - 30_000}` },
    0,
  ],
  ['with damaged memory', { lastReload: 'soon' }, 1],
  ['of the release that is still the newest', { document: SAME_RELEASE }, 0],
  ['while the web host is away', { document: null }, 0],
  ['behind the sign-in page of a hotel', { document: '<h1>Wi-Fi</h1>' }, 0],
  ['inside the phone shell', { shell: { androidBridge: {} } }, 0],
])('a lost part %s', async (_name, options, reloads) => {
  const page = openPage(options);
  page.fail('chat-part-lost', {});
  expect(await page.reloads()).toHaveLength(reloads);
});

// Without its entry script the page is not usable, so the recovery tries again every 5 s. The
// tries up to 20 s find no host, and the one at 25 s reloads even though the release is the same.
test('a page that could not start reloads when the web host is back', async () => {
  const page = openPage({ document: null });
  page.fail('error', LOST_ENTRY);
  await vi.advanceTimersByTimeAsync(20_000);
  expect(await page.reloads()).toHaveLength(0);
  page.host.document = SAME_RELEASE;
  await vi.advanceTimersByTimeAsync(5000);
  expect(await page.reloads()).toHaveLength(1);
});

// Either the typed title or the held page is enough to put off the reload. Clearing the title
// alone changes nothing, and the next check after both are gone reloads.
test('a new release waits until the user has finished recording, sending or filling in a form', async () => {
  const page = openPage();
  Object.assign(page.use, { title: 'Поход', isHeld: true });
  page.fail('chat-part-lost', {});
  await vi.advanceTimersByTimeAsync(60_000);
  page.use.title = '';
  await vi.advanceTimersByTimeAsync(10_000);
  expect(await page.reloads()).toHaveLength(0);
  page.use.isHeld = false;
  await vi.advanceTimersByTimeAsync(5000);
  expect(await page.reloads()).toHaveLength(1);
});
