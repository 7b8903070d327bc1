/*
 * Draws one service as a list item: a lamp, the name with an address or error, and the HTTP status
 * with the response time. While `ok` is null, placeholders stand in for all but the lamp and the
 * name. `Lamp` is hidden from screen readers, so the text beside it must carry the meaning.
 */
import { cn } from '../ui/cn';
import { Skeleton } from '../ui/look/Skeleton';
import styles from './AvailabilityPanel.module.css';
import type { ServiceStatus } from './service-status';

const ERROR_TEXTS = {
  timeout: 'Превышено время ожидания',
  network_error: 'Ошибка сети',
  cors_limited: 'Доступен, HTTP-код скрыт политикой CORS',
} as const;

/** A service and the result of its last check. */
export function ServiceRow({ service }: { service: ServiceStatus }) {
  // An `error` text replaces the address. A null `status` becomes "CORS" or a dash, while a
  // latency of 0 still shows as a number, because only null counts as absent.
  const { name, url, ok, status, error, latencyMs } = service;
  const isPending = ok === null;
  return (
    <li className={styles.row} aria-busy={isPending}>
      <Lamp ok={ok} />
      <span>
        <b>{name}</b>
        {isPending ? (
          <Skeleton width="78%" height={11} />
        ) : (
          <span>{error ? ERROR_TEXTS[error] : url.replace(/^https:\/\//i, '')}</span>
        )}
      </span>
      <span>
        {isPending ? (
          <>
            <Skeleton width={42} height={14} />
            <Skeleton width={54} height={11} />
          </>
        ) : (
          <>
            <b>{status ?? (error === 'cors_limited' ? 'CORS' : '-')}</b>
            <span>{latencyMs === null ? '-' : `${latencyMs} мс`}</span>
          </>
        )}
      </span>
    </li>
  );
}

/** Green, red, or still waiting. */
export const Lamp = ({ ok }: { ok: boolean | null }) => (
  <span aria-hidden="true" className={cn(styles.lamp, ok === null && styles.pending, ok === false && styles.bad)} />
);
