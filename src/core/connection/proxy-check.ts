/** Tests the user's proxies. In the phone shell, also sends the app's traffic through a working one. */

import { DIRECT_API } from '../../config';
import { isNativeApp } from '../../platform/app-kind';
import { clearNativeProxy, setNativeProxy, testNativeProxy } from '../../platform/phone/proxy';
import { connectSocket, disconnectSocket } from './socket';
import { withProxyCredentials } from '../stores/proxy-credentials';
import { type ProxyEntry, type ProxyStatus, useProxyStore } from '../stores/proxy-store';

const RECONNECT_AFTER_MS = 150;

/** Whether the service answers through a proxy. Browsers cannot test that: pages do not control proxies. */
async function testProxy(proxy: ProxyEntry): Promise<ProxyStatus> {
  if (!isNativeApp()) return 'unsupported';
  const { type, host, port, username, password } = proxy;
  const { hostname, port: servicePort, protocol } = new URL(DIRECT_API);
  const testPort = Number(servicePort) || (protocol === 'https:' ? 443 : 80);
  try {
    const test = { type, host, port, username, password, testHost: hostname, testPort };
    return (await testNativeProxy(test)).reachable ? 'available' : 'unavailable';
  } catch {
    return 'unavailable';
  }
}

/** Tests a stored proxy and shows its status. */
export async function checkProxy(id: string): Promise<boolean> {
  const proxy = useProxyStore.getState().proxies.find((entry) => entry.id === id);
  return proxy ? (await findWorking([proxy])) !== null : false;
}

/**
 * Uses the chosen proxy. With failover, uses the first other proxy that works. If no proxy works or the shell cannot
 * set it, the app connects directly and no proxy is shown as connected.
 */
export async function connectActiveProxy(): Promise<void> {
  const { proxies, activeId, autoFailover, setConnectedId } = useProxyStore.getState();
  const chosen = proxies.find(({ id }) => id === activeId);
  const others = autoFailover ? proxies.filter((proxy) => proxy !== chosen) : [];
  const working = chosen ? await findWorking([chosen, ...others]) : null;
  // A test takes seconds. The user may have chosen another proxy in the meantime, or none.
  if (useProxyStore.getState().activeId !== activeId) return;
  const isApplied = await applyNativeProxy(working);
  setConnectedId(isApplied && working ? working.id : null);
}

/** The last setting of the shell. Null while unknown, because the shell may remember a proxy from an earlier start. */
let applied: string | null = null;

/** Sends the app's traffic through a proxy, or directly without one. Returns whether the shell has done so. */
async function applyNativeProxy(proxy: ProxyEntry | null): Promise<boolean> {
  if (!isNativeApp()) return false;
  const setting = describeSetting(proxy);
  if (setting === applied) return true;

  const isSet = proxy !== null && (await succeeds(() => setNativeProxy(proxy)));
  const isDirect = !isSet && (await succeeds(clearNativeProxy));
  if (isSet) applied = setting;
  else applied = isDirect ? DIRECT : null;
  reconnectSocket();
  return setting === applied;
}

const DIRECT = 'direct';

const describeSetting = (proxy: ProxyEntry | null) =>
  proxy ? JSON.stringify([proxy.host, proxy.port, proxy.username, proxy.password]) : DIRECT;

/** Whether the shell has done what `ask` wanted. */
async function succeeds(ask: () => Promise<boolean | void>): Promise<boolean> {
  try {
    return (await ask()) !== false;
  } catch {
    return false;
  }
}

async function findWorking(candidates: ProxyEntry[]): Promise<ProxyEntry | null> {
  const { setStatus } = useProxyStore.getState();
  for (const candidate of candidates) {
    setStatus(candidate.id, 'checking');
    const proxy = await withProxyCredentials(candidate);
    const status = await testProxy(proxy);
    setStatus(candidate.id, status);
    if (status === 'available') return proxy;
  }
  return null;
}

function reconnectSocket(): void {
  disconnectSocket();
  setTimeout(connectSocket, RECONNECT_AFTER_MS);
}
