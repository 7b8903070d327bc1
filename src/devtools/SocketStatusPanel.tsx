import { useMutation } from '@tanstack/react-query';
import { useEffect, useState } from 'react';
import { connectSocket, disconnectSocket, getSocket } from '../core/connection/socket';
import { useRealtimeStore } from '../core/stores/realtime-store';
import { Btn } from '../ui/controls/Btn';
import { Card } from '../ui/controls/Card';
import { Row } from '../ui/controls/Rows';
import { cn } from '../ui/cn';
import { pingService } from './dev-api';
import styles from './Devtools.module.css';

const TRANSPORT_EVERY_MS = 2000;
const RECONNECT_AFTER_MS = 100;

/** Whether the socket is connected, over which transport, and how fast the service answers. */
export function SocketStatusPanel() {
  const isConnected = useRealtimeStore(({ connected }) => connected);
  const transport = useTransport();
  const ping = useMutation({ mutationFn: pingService });

  const handleReconnect = () => {
    disconnectSocket();
    setTimeout(connectSocket, RECONNECT_AFTER_MS);
  };
  return (
    <Card>
      <Row
        icon={<span className={cn(styles.dot, isConnected ? styles.green : styles.red)} />}
        title={isConnected ? 'Подключено' : 'Отключено'}
        note={`Транспорт: ${transport ?? '—'}`}
      >
        <Btn size="sm" variant="secondary" onClick={handleReconnect}>
          Переподключить
        </Btn>
      </Row>
      <Row icon="timer" title="Latency" note={<span role="status">{describePing(ping)}</span>}>
        <Btn size="sm" variant="secondary" disabled={ping.isPending} onClick={() => ping.mutate()}>
          {ping.isPending ? 'Проверка…' : 'Ping'}
        </Btn>
      </Row>
    </Card>
  );
}

function describePing({ data, isError }: { data: number | undefined; isError: boolean }): string {
  if (isError) return 'Ошибка / нет соединения';
  return data === undefined ? 'Не измерено' : `${data} мс`;
}

/** The socket changes its transport without an event, so the transport is read regularly. */
function useTransport(): string | undefined {
  const [transport, setTransport] = useState(() => getSocket().transport);
  useEffect(() => {
    const timer = setInterval(() => setTransport(getSocket().transport), TRANSPORT_EVERY_MS);
    return () => clearInterval(timer);
  }, []);
  return transport;
}
