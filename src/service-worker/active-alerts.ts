/*
 * Asks the service for the pending alerts and reports whether a given one is no longer among them.
 */
import { asRecord, listIn, recordsOf } from '../core/text/values';
import { pushedAlertId } from '../notifications/push-content/push-data';

const ANSWER_LIMIT_MS = 3000;

/** Whether the service answers that this alert of the signed-in user is over. */
export async function isAlertOver(id: string): Promise<boolean> {
  try {
    const reply = await fetch('/api/chat/emergency-alerts/pending', {
      credentials: 'include',
      cache: 'no-store',
      signal: AbortSignal.timeout(ANSWER_LIMIT_MS),
    });
    const body = asRecord(await reply.json());
    const alerts = listIn(body.data ?? body, 'alerts');
    // A failed request, an error status or an answer without a list counts as not over.
    return reply.ok && alerts !== undefined && !recordsOf(alerts).some((alert) => pushedAlertId(alert) === id);
  } catch {
    return false;
  }
}
