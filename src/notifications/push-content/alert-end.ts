import { firstTruthyOf, toNumber } from '../../core/text/values';

/** How long the service keeps an alert. Counts for records that do not tell when their alert was raised. */
const USUAL_MS = 30 * 60_000;

/**
 * When an alert ends, in milliseconds by this device's clock. The clock of the service may differ by hours, so both times
 * of the service only tell how long the alert lasts, and that time begins when the alert arrives. Undefined for an alert
 * without an end.
 */
export function alertEndOf(record: Record<string, unknown>, now: number): number | undefined {
  const end = toNumber(record.expiresAt);
  if (!end) return undefined;
  const start = timeOf(firstTruthyOf(record, 'at', 'createdAt', 'created_at'));
  return (toNumber(record.receivedAt) || now) + (start ? end - start : USUAL_MS);
}

/**
 * Whether a person's alert is over by this device's clock. The clock may be hours ahead, so an alert is dropped only if
 * the service confirms this.
 */
export const isOverByClock = ({ source, expiresAt }: Record<string, unknown>): boolean =>
  source === 'user' && toNumber(expiresAt) <= Date.now();

/** The service sends dates or milliseconds. */
const timeOf = (value: unknown): number => toNumber(value) || toNumber(Date.parse(String(value)));
