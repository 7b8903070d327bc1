import { isRecord } from '../http/read.ts';

/** What people have set is sent back as it came. */
const KEPT = new Set(['settings', 'privacy']);

/** An answer or event as a service with other habits writes it: empty lists are null, other empty fields are missing. */
export function sparse(record: unknown): unknown {
  if (Array.isArray(record)) return record.length > 0 ? record.map(sparse) : null;
  if (!isRecord(record)) return record;
  const fields = Object.entries(record).filter(([, value]) => value !== null && value !== '' && value !== 0);
  return Object.fromEntries(fields.map(([name, value]) => [name, KEPT.has(name) ? value : sparse(value)]));
}
