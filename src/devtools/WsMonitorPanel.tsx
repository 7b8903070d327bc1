import { useMemo } from 'react';
import { useWsLog, type WsLogEntry } from '../core/stores/ws-log';
import { oncePerRecord } from '../core/text/once-per-record';
import { WS_LOG_DIRECTION_COLORS } from './dev-tables';
import { asJson, type JournalItem } from './JournalList';
import { MonitorCard } from './MonitorCard';

/** The events of the socket. */
export function WsMonitorPanel() {
  const entries = useWsLog((state) => state.entries);
  const items = useMemo(() => entries.map(describeEvent), [entries]);
  return (
    <MonitorCard
      journal={useWsLog}
      title="WS-монитор"
      note="Захватывать события WebSocket в UI (до 1000, сохраняются)"
      counted="событий"
      items={items}
      empty="Нет событий — отправьте сообщение или запрос"
    />
  );
}

const describeEvent = oncePerRecord(({ id, ts, dir, event, payload }: WsLogEntry): JournalItem => ({
  key: String(id),
  mark: dir,
  tone: WS_LOG_DIRECTION_COLORS[dir],
  text: event,
  ts,
  details: () => asJson(payload),
}));
