/*
 * Requests the active announcements, takes off a possible wrapper and turns each record into a
 * Broadcast; a failed request rejects to the caller.
 */
import { apiFetch } from '../../core/api/api-fetch';
import { unwrapOnce } from '../../core/api/reply-body';
import { asRecord, recordsOf } from '../../core/text/values';
import { type Broadcast, readBroadcast } from './broadcasts';

/** The current announcements, the most important first. */
export async function fetchActiveBroadcasts(signal: AbortSignal): Promise<Broadcast[]> {
  const reply = unwrapOnce(await apiFetch('/broadcasts/active', { signal }));
  return recordsOf(asRecord(reply).broadcasts).map(readBroadcast);
}
