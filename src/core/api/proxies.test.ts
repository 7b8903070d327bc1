/*
 * Checks the proxy store together with the code that tests and connects proxies, while the phone's
 * proxy functions, its secure storage and the socket are replaced. `start` loads the modules
 * afresh, but `stored` and `shell.secure` outlive it, so a second `start` within a test acts as a
 * restart of the app.
 */
import { beforeEach, expect, it, vi } from 'vitest';

/**
 * `vi.mock` factories are moved above the imports, so what they use must be hoisted as well.
 */
const shell = vi.hoisted(() => ({
  setNativeProxy: vi.fn(),
  clearNativeProxy: vi.fn(),
  testNativeProxy: vi.fn(),
  secure: new Map<string, string>(),
}));
vi.mock('../../platform/phone/proxy', () => shell);
vi.mock('../../platform/phone/secure-store', () => ({
  loadSecureStorage: async () => ({
    get: async (key: string) => shell.secure.get(key) ?? null,
    set: async (key: string, value: string) => void shell.secure.set(key, value),
    remove: async (key: string) => void shell.secure.delete(key),
  }),
}));
const reconnect = vi.hoisted(() => vi.fn());
// Only the disconnect is counted, as the sign of one reconnection.
vi.mock('../connection/socket', () => ({ disconnectSocket: reconnect, connectSocket: () => {} }));

let stored: string | null;

/** A new start of the app, which keeps only what was stored. */
async function start() {
  // Without the reset, the second import would return the same store, still holding its state in
  // memory. Both imports follow one reset, so the check and the store share one instance.
  vi.resetModules();
  const { useProxyStore } = await import('../stores/proxy-store');
  return { ...(await import('../connection/proxy-check')), proxies: useProxyStore.getState, store: useProxyStore };
}

beforeEach(() => {
  stored = null;
  shell.secure.clear();
  reconnect.mockClear();
  // `mockReset` also removes replies set by a single test, such as a refusal by the shell, so the
  // defaults are given again.
  shell.setNativeProxy.mockReset().mockResolvedValue(true);
  shell.clearNativeProxy.mockReset().mockResolvedValue(undefined);
  shell.testNativeProxy.mockReset().mockImplementation(async ({ host }) => ({ reachable: host !== 'broken' }));
  // The bridge makes the app take itself for the phone app. The browser test below takes it away.
  vi.stubGlobal('androidBridge', {});
  vi.stubGlobal('localStorage', { getItem: () => stored, setItem: (_key: string, value: string) => (stored = value) });
});

const proxy = (host: string) => ({ type: 'socks5' as const, host, port: 1080, username: 'anna', password: 'qwerty' });

it('keeps credentials out of the stored list, and finds them again after a restart', async () => {
  const first = await start();
  first.proxies().setActive(first.proxies().addProxy(proxy(' good ')).id);
  expect(stored).toContain('"host":"good"');
  expect(stored).not.toMatch(/anna|qwerty/);

  const second = await start();
  await second.connectActiveProxy();
  // The password can only come from the secure storage, as the stored list was just shown not to
  // contain it.
  expect(shell.setNativeProxy).toHaveBeenCalledWith(expect.objectContaining({ host: 'good', password: 'qwerty' }));

  second.proxies().removeProxy(second.proxies().activeId ?? '');
  expect(second.proxies()).toMatchObject({ proxies: [], activeId: null, connectedId: null, statuses: {} });
  // Removing a proxy returns before its credentials are gone from the secure storage, so the test
  // waits for that.
  await vi.waitFor(() => expect(shell.secure.size).toBe(0));
});

it('cleans a list of an older version', async () => {
  const old = { ...proxy('good'), id: 'a', createdAt: 1 };
  // Only `a` survives: `b` has a type that is not accepted and `c` lacks a host. As the active
  // proxy was `b`, none is active afterwards.
  stored = JSON.stringify({ proxies: [old, { ...old, id: 'b', type: 'mtproto' }, { id: 'c' }], activeId: 'b' });
  const { proxies } = await start();
  expect(proxies()).toMatchObject({ proxies: [{ id: 'a' }], activeId: null, autoFailover: false });
  expect(stored).not.toContain('qwerty');
});

it('uses the next working proxy, and tells the shell only once', async () => {
  const { proxies, connectActiveProxy } = await start();
  const [broken, good] = [proxies().addProxy(proxy('broken')), proxies().addProxy(proxy('good'))];
  proxies().setActive(broken.id);
  await connectActiveProxy();
  // Without automatic failover the broken proxy is not replaced, even though a good one is in the
  // list.
  expect(proxies().connectedId).toBeNull();

  proxies().setAutoFailover(true);
  reconnect.mockClear();
  await connectActiveProxy();
  // The second call finds the good proxy already in use, so it neither sets it again nor
  // reconnects.
  await connectActiveProxy();
  expect(proxies().connectedId).toBe(good.id);
  expect(proxies().statuses).toEqual({ [broken.id]: 'unavailable', [good.id]: 'available' });
  expect(shell.setNativeProxy).toHaveBeenCalledOnce();
  expect(reconnect).toHaveBeenCalledOnce();
});

it('shows no proxy as connected that the shell could not set', async () => {
  const { proxies, connectActiveProxy } = await start();
  proxies().setActive(proxies().addProxy(proxy('good')).id);
  // The proxy passes its test, but the shell then refuses to set it.
  shell.setNativeProxy.mockResolvedValue(false);
  await connectActiveProxy();
  expect(proxies().connectedId).toBeNull();
  expect(shell.clearNativeProxy).toHaveBeenCalled();
});

it('does not use a proxy that the user gave up during its test', async () => {
  const { proxies, connectActiveProxy } = await start();
  proxies().setActive(proxies().addProxy(proxy('good')).id);
  // The promise is not awaited yet, so the proxy is given up while its test is still running.
  const connecting = connectActiveProxy();
  proxies().setActive(null);
  await connecting;
  expect(proxies().connectedId).toBeNull();
  expect(shell.setNativeProxy).not.toHaveBeenCalled();
});

it('shows every proxy as unsupported in a browser', async () => {
  vi.stubGlobal('androidBridge', undefined);
  const { proxies, connectActiveProxy } = await start();
  const { id } = proxies().addProxy(proxy('good'));
  proxies().setActive(id);
  await connectActiveProxy();
  expect(proxies()).toMatchObject({ statuses: { [id]: 'unsupported' }, connectedId: null });
  expect(shell.secure.size).toBe(0);
});
