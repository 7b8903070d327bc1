import { apiFetch } from '../../core/api/api-fetch';
import { asRecord, recordsOf } from '../../core/text/values';
import { type Broadcast, readBroadcast } from './broadcasts';

/** The current announcements, the most important first. */
export async function fetchActiveBroadcasts(signal: AbortSignal): Promise<Broadcast[]> {
  return recordsOf(asRecord(await apiFetch('/broadcasts/active', { signal })).broadcasts).map(readBroadcast);
}
