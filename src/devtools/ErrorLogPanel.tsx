import { useErrorLogStore, type ErrorLogEntry } from '../core/stores/error-log';
import { type FetchLogEntry, isFailedRequest, useFetchLog } from '../core/stores/fetch-log';
import { useWsLog, type WsLogEntry } from '../core/stores/ws-log';
import { oncePerRecord } from '../core/text/once-per-record';
import { Btn } from '../ui/controls/Btn';
import { Card } from '../ui/controls/Card';
import { cn } from '../ui/cn';
import { withoutHost } from './FetchMonitorPanel';
import { asJson, type JournalItem, JournalList } from './JournalList';
import { clearWhenSure } from './MonitorCard';
import styles from './Devtools.module.css';

/** The errors of all journals. */
export function ErrorLogPanel() {
  const js = useErrorLogStore((state) => state.entries);
  const fetches = useFetchLog((state) => state.entries).filter(isFailedRequest);
  const events = useWsLog((state) => state.entries).filter(isFailedEvent);
  const items = [...fetches.map(describeFetch), ...events.map(describeEvent), ...js.map(describeError)];
  const sources = [
    { name: 'JS', count: js.length, clear: useErrorLogStore.getState().clear },
    { name: 'Fetch', count: fetches.length, clear: useFetchLog.getState().clear },
    { name: 'WS', count: events.length, clear: useWsLog.getState().clear },
  ];
  return (
    <Card>
      <div className={styles.bar}>
        <b className={cn(items.length > 0 && styles.red)}>
          {items.length > 0 ? `${items.length} ошибок` : 'Ошибок нет'}
        </b>
        {sources
          .filter(({ count }) => count > 0)
          .map(({ name, count, clear }) => (
            <Btn key={name} size="sm" variant="secondary" onClick={() => void clearWhenSure(clear)}>
              {name} ({count}) ✕
            </Btn>
          ))}
      </div>
      <JournalList label="Ошибки" items={items} empty="Все чисто: JS, Fetch и WebSocket-ошибки появятся здесь" />
    </Card>
  );
}

export const isFailedEvent = ({ dir }: WsLogEntry): boolean => dir === '✗ err';

const describeFetch = oncePerRecord((entry: FetchLogEntry): JournalItem => ({
  key: `fetch-${entry.id}`,
  mark: `FETCH ${entry.status ?? 'ERR'}`,
  tone: 'red',
  text: `${entry.method} ${withoutHost(entry.url)}`,
  ts: entry.ts,
  details: () => asJson(entry),
}));

const describeEvent = oncePerRecord(({ id, ts, event, payload }: WsLogEntry): JournalItem => ({
  key: `ws-${id}`,
  mark: 'WS',
  tone: 'red',
  text: event,
  ts,
  details: () => asJson(payload),
}));

const describeError = oncePerRecord(({ id, ts, message, source, stack }: ErrorLogEntry): JournalItem => ({
  key: `js-${id}`,
  mark: 'JS',
  tone: 'red',
  text: message,
  note: source,
  ts,
  details: stack ? () => stack : undefined,
}));
