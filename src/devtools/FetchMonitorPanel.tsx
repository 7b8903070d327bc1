import { useMemo } from 'react';
import { type FetchLogEntry, useFetchLog } from '../core/stores/fetch-log';
import { oncePerRecord } from '../core/text/once-per-record';
import { toneOfRequest } from './dev-tables';
import { asJson, type JournalItem } from './JournalList';
import { MonitorCard } from './MonitorCard';

/** The requests of the page to the service. */
export function FetchMonitorPanel() {
  const entries = useFetchLog((state) => state.entries);
  const items = useMemo(() => entries.map(describeRequest), [entries]);
  return (
    <MonitorCard
      journal={useFetchLog}
      title="Fetch-монитор"
      note="Перехватывать HTTP API-запросы (до 500, сохраняются)"
      counted="запросов"
      items={items}
      empty="Нет запросов — включите монитор и выполните действие"
    />
  );
}

const describeRequest = oncePerRecord((entry: FetchLogEntry): JournalItem => {
  const { id, ts, method, status, url, duration } = entry;
  return {
    key: String(id),
    mark: `${method} ${status ?? '—'}`,
    tone: toneOfRequest(entry),
    text: withoutHost(url),
    note: duration === null ? undefined : `${duration}ms`,
    ts,
    details: () => asJson(entry),
  };
});

export const withoutHost = (url: string): string => url.replace(/^[a-z]+:\/\/[^/]*/i, '');
