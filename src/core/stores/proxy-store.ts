/*
 * Keeps the user's proxies, the chosen one and the failover switch, and mirrors them to local
 * storage. The list is read once, when the store is created, and `change` writes it back after an
 * update. Statuses and the proxy in use stay in memory, so they start empty with each page. Names
 * and passwords go to the credentials module and are stripped from what is stored, so a proxy
 * loaded from the list has none until `withProxyCredentials` adds them.
 */
import { create } from 'zustand';
import { readLocalJson, storeLocalValue } from '../../platform/browser/local-storage';
import { asRecord, recordsOf } from '../text/values';
import { forgetCredentials, type ProxyCredentials, rememberCredentials, withoutCredentials } from './proxy-credentials';

const LIST_KEY = 'chat-proxies';

/** A proxy that the user has added. The stored list does not contain the credentials. */
export interface ProxyEntry extends ProxyCredentials {
  id: string;
  type: 'socks5';
  host: string;
  port: number;
  /** In milliseconds. */
  createdAt: number;
}

/** A proxy without a status has not been checked. */
export type ProxyStatus = 'checking' | 'available' | 'unavailable' | 'unsupported';

interface StoredProxies {
  proxies: ProxyEntry[];
  /** The proxy that the user chose. */
  activeId: string | null;
  /** Whether another proxy may replace the chosen one when it fails. */
  autoFailover: boolean;
}

interface ProxyState extends StoredProxies {
  statuses: Record<string, ProxyStatus>;
  /** The proxy in use. */
  connectedId: string | null;

  addProxy: (proxy: Omit<ProxyEntry, 'id' | 'createdAt'>) => ProxyEntry;
  removeProxy: (id: string) => void;
  setActive: (id: string | null) => void;
  setAutoFailover: (autoFailover: boolean) => void;
  setStatus: (id: string, status: ProxyStatus) => void;
  setConnectedId: (id: string | null) => void;
}

export const useProxyStore = create<ProxyState>()((set, get) => {
  // The state must be set first, because `storeProxies` writes what `get()` returns.
  const change = (patch: Partial<ProxyState>) => {
    set(patch);
    storeProxies(get());
  };

  return {
    ...loadProxies(),
    statuses: {},
    connectedId: null,

    addProxy: (proxy) => {
      const now = Date.now();
      // The random part keeps apart proxies added within one millisecond; `slice(2, 6)` skips the
      // leading "0.".
      const id = `proxy_${now.toString(36)}_${Math.random().toString(36).slice(2, 6)}`;
      const added = { ...proxy, host: proxy.host.trim(), id, createdAt: now };
      rememberCredentials(added);
      change({ proxies: [...get().proxies, added] });
      return added;
    },

    removeProxy: (id) => {
      forgetCredentials(id);
      const { [id]: _removed, ...statuses } = get().statuses;
      const withoutId = (value: string | null) => (value === id ? null : value);
      change({
        proxies: get().proxies.filter((proxy) => proxy.id !== id),
        activeId: withoutId(get().activeId),
        connectedId: withoutId(get().connectedId),
        statuses,
      });
    },

    // Without a choice no proxy counts as in use. A new choice leaves `connectedId` as it is until
    // `setConnectedId` is called.
    setActive: (activeId) => change(activeId ? { activeId } : { activeId: null, connectedId: null }),
    setAutoFailover: (autoFailover) => change({ autoFailover }),
    setStatus: (id, status) => set({ statuses: { ...get().statuses, [id]: status } }),
    setConnectedId: (connectedId) => set({ connectedId }),
  };
});

function loadProxies(): StoredProxies {
  const stored = asRecord(readLocalJson(LIST_KEY));
  const list = (recordsOf(stored.proxies) as unknown as ProxyEntry[]).filter(
    ({ id, host, port }) => typeof id === 'string' && typeof host === 'string' && typeof port === 'number',
  );
  // Older versions also offered another type of proxy, which no longer works.
  const proxies = list.filter(({ type }) => type === 'socks5');
  // A stored entry may still hold credentials. They must be handed over here, before
  // `withoutCredentials` drops them below.
  for (const proxy of proxies) rememberCredentials(proxy);
  // A choice whose proxy was filtered out above becomes null.
  const activeId = proxies.find(({ id }) => id === stored.activeId)?.id ?? null;
  const loaded = { proxies: proxies.map(withoutCredentials), activeId, autoFailover: stored.autoFailover === true };
  // Writing back at once removes credentials and dropped entries from local storage too.
  if (stored.proxies) storeProxies(loaded);
  return loaded;
}

function storeProxies({ proxies, activeId, autoFailover }: StoredProxies): void {
  // Proxies added since the start still carry their credentials in the state, so they are stripped
  // at each write.
  storeLocalValue(LIST_KEY, JSON.stringify({ proxies: proxies.map(withoutCredentials), activeId, autoFailover }));
}
