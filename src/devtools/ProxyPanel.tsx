import { useEffect, useId, useSyncExternalStore } from 'react';
import { checkProxy, connectActiveProxy } from '../core/connection/proxy-check';
import { type ProxyEntry, useProxyStore } from '../core/stores/proxy-store';
import { Btn } from '../ui/controls/Btn';
import { Card } from '../ui/controls/Card';
import { Notice } from '../ui/controls/Notice';
import { SwitchRow } from '../ui/controls/Rows';
import { Toggle } from '../ui/controls/Toggle';
import { cn } from '../ui/cn';
import { confirmAbout } from '../ui/layers/confirm-action';
import { PROXY_STATUS_COLORS, PROXY_STATUS_LABELS } from './dev-tables';
import { NewProxyForm } from './NewProxyForm';
import styles from './Devtools.module.css';

const narrow = matchMedia('(max-width: 549.98px)');

/** Proxies for blocked networks. Only phones can use them, so wide screens do not show them. */
export function ProxyPanel() {
  const isNarrow = useSyncExternalStore(watchWidth, () => narrow.matches);
  return isNarrow && <ProxyCard />;
}

function watchWidth(onChange: () => void): () => void {
  narrow.addEventListener('change', onChange);
  return () => narrow.removeEventListener('change', onChange);
}

function ProxyCard() {
  const proxies = useProxyStore((state) => state.proxies);
  const autoFailover = useProxyStore((state) => state.autoFailover);
  const { setAutoFailover } = useProxyStore.getState();
  useEffect(reconnectThroughProxy, []);

  const handleFailover = (isOn: boolean) => {
    setAutoFailover(isOn);
    reconnectThroughProxy();
  };
  return (
    <Card>
      <SwitchRow
        icon="refresh"
        title="Автоперебор"
        note="Если выбранный прокси недоступен — подключиться к следующему рабочему"
        on={autoFailover}
        onChange={handleFailover}
      />
      {proxies.length === 0 && <Notice state="empty" title="Прокси не добавлены. Добавьте SOCKS5 ниже." />}
      {proxies.map((proxy) => (
        <ProxyRow key={proxy.id} proxy={proxy} />
      ))}
      <NewProxyForm />
    </Card>
  );
}

/** Tests the chosen proxy, and connects through it if it works. */
function reconnectThroughProxy(): void {
  if (useProxyStore.getState().activeId) void connectActiveProxy();
}

function ProxyRow({ proxy: { id, host, port } }: { proxy: ProxyEntry }) {
  const isChosen = useProxyStore((state) => state.activeId === id);
  const isConnected = useProxyStore((state) => state.connectedId === id);
  const status = useProxyStore((state) => state.statuses[id]) ?? 'unknown';
  const { setActive, removeProxy } = useProxyStore.getState();

  const toggleId = useId();
  const handleChoice = () => {
    setActive(isChosen ? null : id);
    // Without a chosen proxy the app connects directly again.
    void connectActiveProxy();
  };
  const handleRemove = async () => {
    if (!(await confirmAbout(name, 'Удалить прокси?'))) return;
    removeProxy(id);
    if (isChosen) void connectActiveProxy();
  };
  const name = `${host}:${port}`;
  return (
    <div className={styles.proxy}>
      <label htmlFor={toggleId}>
        <b>SOCKS5 · {name}</b>
        {isConnected ? (
          <span className={styles.green}>Подключён</span>
        ) : (
          <span>
            <span className={cn(styles[PROXY_STATUS_COLORS[status]])}>{PROXY_STATUS_LABELS[status]}</span>
            {isChosen && ' · выбран'}
          </span>
        )}
      </label>
      <Toggle id={toggleId} on={isChosen} onChange={handleChoice} label={`Использовать ${name}`} />
      <div className={styles.buttons}>
        <Btn size="sm" variant="secondary" disabled={status === 'checking'} onClick={() => void checkProxy(id)}>
          Проверить
        </Btn>
        <Btn size="sm" variant="secondary" className={styles.red} onClick={() => void handleRemove()}>
          Удалить
        </Btn>
      </div>
    </div>
  );
}
