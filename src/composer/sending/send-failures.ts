/**
 * Reports failed messages to the service for its maintainers. Reports stay on the device until the service has logged
 * them.
 */

import { isBrowserOnline } from '../../core/api/online';
import { getSignedInUserId } from '../../core/stores/signed-in-user';
import { recordsOf } from '../../core/text/values';
import { readLocalJson, storeLocalValue } from '../../platform/browser/local-storage';
import { logSendFailure } from './sending-api';

interface SendFailureReport {
  clientId: string;
  chatId: string;
  kind: 'media' | 'text';
  /** 0 when there was no answer. */
  status: number;
  attempts: number;
  error?: string;
  online?: boolean;
  attachmentCount?: number;
  attachmentTypes?: string[];
  userAgent?: string;
  socketConnected?: boolean;
  occurredAt?: string;
}

const QUEUE_KEY = 'chat:send-failure-reports:v1';
const MAX_QUEUED = 20;
const RETRY_MS = 30_000;

let isFlushing = false;
let retryTimer: ReturnType<typeof setTimeout> | undefined;

/** Adds a report, at most one for each message, and sends all waiting reports. */
export function reportSendFailure(report: SendFailureReport): void {
  const queue = readQueue();
  if (!queue.some(({ clientId }) => clientId === report.clientId)) writeQueue([...queue, report]);
  void flushSendFailureReports();
}

export async function flushSendFailureReports(): Promise<void> {
  if (isFlushing) return;
  isFlushing = true;
  try {
    await sendQueuedReports();
  } catch {
    // The reports stay on the device.
  } finally {
    isFlushing = false;
  }
  if (readQueue().length === 0 || !isBrowserOnline()) return;
  retryTimer ??= setTimeout(() => {
    retryTimer = undefined;
    void flushSendFailureReports();
  }, RETRY_MS);
}

async function sendQueuedReports(): Promise<void> {
  // Without a session, the request would lead to the sign-in screen.
  while (isBrowserOnline() && getSignedInUserId()) {
    const [report] = readQueue();
    if (!report) return;
    if (!(await logSendFailure(report))) return;
    writeQueue(readQueue().filter(({ clientId }) => clientId !== report.clientId));
  }
}

const readQueue = () => recordsOf(readLocalJson(QUEUE_KEY)).slice(0, MAX_QUEUED);

function writeQueue(queue: readonly object[]): void {
  storeLocalValue(QUEUE_KEY, queue.length > 0 ? JSON.stringify(queue.slice(-MAX_QUEUED)) : null);
}
