/*
 * Plays successive pages of one browser and checks what leaving a page stores, clears and opens
 * next. `openPage` imports the modules afresh, so each page has its own module state, while
 * `stored`, the clock and the calls of `replace` carry over within a test. The tests start
 * `leavePage` without awaiting it, because it never resolves, then move the fake clock and look at
 * the results. `host.isThere` decides whether the next page's document can be fetched.
 */
import { beforeEach, expect, it, vi } from 'vitest';
import { pause } from '../../platform/browser/pause';

const { clearAuthToken } = vi.hoisted(() => ({ clearAuthToken: vi.fn() }));
vi.mock('../account/auth-token', () => ({ clearAuthToken, getAuthTokenSync: () => null }));
vi.mock('./socket', () => ({ resetSocket: vi.fn() }));

const stored = new Map<string, string>();
const replace = vi.fn();
const host = { isThere: true };

/** A new page in the same browser. */
async function openPage(path = '/invite/abc', { isLetIn = true } = {}) {
  // Without the reset, a new page would get the old `ending` and `leaving` promises, and its
  // `leavePage` would do nothing new.
  vi.resetModules();
  vi.stubGlobal('window', new EventTarget());
  vi.stubGlobal('location', { pathname: path, search: '?a=1', replace });
  const [session, page, logout, authStore, { usePageEnd }, { whileStoring }] = await Promise.all([
    import('../session'),
    import('./leave-page'),
    import('./force-logout'),
    import('../stores/auth-store'),
    import('../page-end'),
    import('../../platform/browser/page-hold'),
  ]);
  const { rememberedUser, useAuthStore } = authStore;
  // Lets the remembered user in. Without this, `forceLogout` finds no signed-in user and only
  // forgets the remembered one.
  if (isLetIn && rememberedUser()) useAuthStore.setState({ user: rememberedUser() });
  return { ...session, ...page, ...logout, useAuthStore, usePageEnd, whileStoring };
}

beforeEach(() => {
  vi.useFakeTimers({ now: 1_800_000_000_000 });
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  stored.clear();
  // Both storages share one map, so a mark left by one page is there for the next.
  for (const name of ['localStorage', 'sessionStorage']) {
    vi.stubGlobal(name, {
      getItem: (key: string) => stored.get(key) ?? null,
      setItem: (key: string, value: string) => stored.set(key, value),
      removeItem: (key: string) => stored.delete(key),
    });
  }
  vi.stubGlobal('document', new EventTarget());
  vi.stubGlobal('fetch', async () => {
    // `fetch` rejects only when no response arrives at all; an error status would still resolve.
    if (!host.isThere) throw new TypeError('Failed to fetch');
    return new Response('talchat-chunk-recovery');
  });
  host.isThere = true;
  replace.mockReset();
  clearAuthToken.mockReset().mockResolvedValue(undefined);
  stored.set('chat-current-user', '{"id":"1"}');
});

it('a page ends once its last contents are stored, and the next one puts away what the user left', async () => {
  const first = await openPage();
  void first.whileStoring(pause(500));
  void first.leavePage();
  // This call gets the promise of the first one, so its path is ignored.
  void first.leavePage('/elsewhere');
  expect(first.usePageEnd.getState()).toMatchObject({ isCovered: true, isOver: true });
  await vi.advanceTimersByTimeAsync(499);
  expect(replace).not.toHaveBeenCalled();
  await vi.advanceTimersByTimeAsync(1);
  expect(replace.mock.calls).toEqual([['/invite/abc?a=1']]);

  const next = await openPage();
  const putAway = vi.fn();
  next.onAccountReset(putAway);
  // The first page has forgotten the user, so `openPage` had nobody to let in.
  expect(next.useAuthStore.getState().user).toBeNull();
  await next.cleanUpAfterFormerUser();
  // The first run has removed the mark, so the second finds nothing to do and the handler runs
  // just once.
  await next.cleanUpAfterFormerUser();
  expect(putAway.mock.calls).toEqual([['1']]);
});

it('work that never ends delays the next page for three seconds', async () => {
  const page = await openPage('/m/17');
  // Once a session has started, the next address is '/m'. Otherwise it would be '/m/17?a=1'.
  page.runSessionStartHandlers('1');
  void page.whileStoring(new Promise(() => {}));
  void page.leavePage();
  await vi.advanceTimersByTimeAsync(2999);
  expect(replace).not.toHaveBeenCalled();
  await vi.advanceTimersByTimeAsync(1);
  expect(replace).toHaveBeenCalledWith('/m');
});

it('without a network the page stays covered, puts everything away itself and goes on later', async () => {
  host.isThere = false;
  const page = await openPage();
  const putAway = vi.fn();
  page.onAccountReset(putAway);
  void page.leavePage();
  // The clock stops short of the 5000 ms after which the page retries by itself, so what follows
  // is the effect of `tryAgain`.
  await vi.advanceTimersByTimeAsync(4000);
  expect(putAway).toHaveBeenCalledWith('1');
  expect(page.usePageEnd.getState().tryAgain).not.toBeNull();
  host.isThere = true;
  page.usePageEnd.getState().tryAgain?.();
  // Moving the clock by nothing still lets the pending promises settle.
  await vi.advanceTimersByTimeAsync(0);
  expect(replace).toHaveBeenCalledOnce();
});

it('pages that keep replacing each other wait', async () => {
  void (await openPage()).leavePage();
  await vi.advanceTimersByTimeAsync(100);
  expect(replace).toHaveBeenCalledTimes(1);
  const second = await openPage();
  void second.leavePage();
  // The first page stored its leaving time within the first 100 ms. The second checks at about 100
  // and 5100 ms, both within the pause of 10,000 ms, and may go on at about 10,100 ms. So there is
  // still one call at 9100 ms, and there are two at 14,100 ms.
  await vi.advanceTimersByTimeAsync(9000);
  expect(replace).toHaveBeenCalledTimes(1);
  // Nothing is wrong with the connection.
  expect(second.usePageEnd.getState()).toMatchObject({ isCovered: true, tryAgain: null });
  await vi.advanceTimersByTimeAsync(5000);
  expect(replace).toHaveBeenCalledTimes(2);
});

it('a user who has come back in another tab keeps everything', async () => {
  // The mark names the same user as 'chat-current-user', so the mark is removed without running
  // the handlers.
  stored.set('chat:left-user', '1');
  const page = await openPage();
  const putAway = vi.fn();
  page.onAccountReset(putAway);
  await page.cleanUpAfterFormerUser();
  expect([putAway.mock.calls.length, stored.has('chat:left-user')]).toEqual([0, false]);
});

it('what could not be put away in time is left to the page after the next', async () => {
  stored.set('chat:left-user', '2');
  const slow = await openPage();
  // This handler never finishes, so the mark for '2' stays, and the next page runs its own
  // handlers with that id.
  slow.onAccountReset(() => new Promise(() => {}));
  void slow.cleanUpAfterFormerUser();
  await vi.advanceTimersByTimeAsync(3001);
  const next = await openPage();
  const putAway = vi.fn();
  next.onAccountReset(putAway);
  await next.cleanUpAfterFormerUser();
  expect([putAway.mock.calls, stored.has('chat:left-user')]).toEqual([[['2']], false]);
});

it('the end of a session takes the data off the screen at once, also when a step fails', async () => {
  const page = await openPage('/m/17');
  page.runSessionStartHandlers('1');
  const kinds: string[] = [];
  page.onSignOut(() => new Promise(() => {}));
  page.onSignOut(() => {
    throw new Error('no network');
  });
  page.onSignOut((kind) => void kinds.push(kind));
  clearAuthToken.mockRejectedValue(new Error('no store'));
  void page.forceLogout('fetch_401');
  void page.forceLogout('http_401');
  // The cover is set before the first `await` in `endSession`, so it shows without moving the
  // clock.
  expect(page.usePageEnd.getState().isCovered).toBe(true);
  await vi.advanceTimersByTimeAsync(3001);
  expect([kinds, stored.get('chat:last-logout-reason'), replace.mock.calls]).toEqual([
    ['sign-out'],
    'fetch_401',
    [['/m']],
  ]);
});

it('a page that has let nobody in stays, and forgets whom the device remembers', async () => {
  const page = await openPage('/m/17', { isLetIn: false });
  const putAway = vi.fn();
  page.onAccountReset(putAway);
  // This call can be awaited: without a signed-in user it ends in `forgetLastUser`, which
  // resolves, and not in `leavePage`.
  await page.forceLogout('http_401');
  expect(page.usePageEnd.getState().isCovered).toBe(false);
  expect(replace).not.toHaveBeenCalled();
  expect([putAway.mock.calls, stored.has('chat-current-user')]).toEqual([[['1']], false]);
});

it('ignores refusals of the previous account, but not the end of the session', async () => {
  const page = await openPage();
  // Must be imported after `openPage`. An import at the top of the file would set the flag in
  // another instance of the module than the one this page uses.
  const { beginAccountSwitch } = await import('../account/stored-accounts');
  beginAccountSwitch();
  for (const reason of ['fetch_401', 'http_423', 'socket_auth_error']) await page.forceLogout(reason);
  expect(page.usePageEnd.getState().isCovered).toBe(false);
  // Not awaited, because for a signed-in user this call never resolves.
  void page.forceLogout('session_ended');
  expect(page.usePageEnd.getState().isCovered).toBe(true);
});
