/** A log of uploads on this device. It survives restarts and helps to investigate failures. */

import { useFetchLog } from '../core/stores/fetch-log';
import { useWsLog } from '../core/stores/ws-log';
import { recordsOf } from '../core/text/values';
import { readLocalJson, storeLocalValue } from '../platform/browser/local-storage';
import { UPLOAD_LOG_KEY } from './upload-store';

const MAX_ENTRIES = 250;

interface UploadLogFields {
  uploadId?: string;
  clientMessageId?: string;
  chatId?: string;
  fileName?: string;
  partNumber?: number;
  attempt?: number;
  transport?: string;
  status?: number | string;
  totalBytes?: number;
  loadedBytes?: number;
  progress?: number;
  preserveOriginal?: boolean;
  retryable?: boolean;
  retryCount?: number;
  kind?: string;
  files?: number;
  hasNativePath?: boolean;
  serverAttachmentId?: string;
  error?: unknown;
}

/** Adds an entry. Warnings and errors also appear in the logs of the developer tools. */
export function uploadLog(level: 'info' | 'warn' | 'error', event: string, fields: UploadLogFields = {}): void {
  // JSON.stringify turns a plain Error into {}, because its message is not enumerable, so the
  // message is taken out first.
  const error = fields.error instanceof Error ? fields.error.message : fields.error;
  // Only undefined, null and empty strings are dropped. Zero and false carry meaning and stay:
  // attempt 0 is kept, fileName '' is not.
  const known = Object.entries({ ...fields, error: error && String(error) }).filter(
    ([, value]) => value !== undefined && value !== null && value !== '',
  );
  const entry = { at: new Date().toISOString(), level, event, ...Object.fromEntries(known) };
  // The whole list is read and written again for each entry. With 250 stored, the new one makes
  // 251, and slice(-250) drops the oldest.
  const entries = [...recordsOf(readLocalJson(UPLOAD_LOG_KEY)), entry].slice(-MAX_ENTRIES);
  storeLocalValue(UPLOAD_LOG_KEY, JSON.stringify(entries));
  // Without an error text, the event name takes its place, so the journals still get a non-empty
  // error for a named event.
  if (level !== 'info') tellJournals(event, fields, String(error || event));
}

/**
 * Passes on only a few chosen fields. The file name, for example, stays in the stored log.
 */
function tellJournals(event: string, fields: UploadLogFields, error: string): void {
  const { uploadId, chatId, attempt, transport, status } = fields;
  // This journal gets a numeric status or null, so a status given as text appears only in the
  // other one.
  useFetchLog.getState().push({
    transport: 'xhr',
    method: 'UPLOAD',
    url: `/uploads/${encodeURIComponent(event)}`,
    status: typeof status === 'number' ? status : null,
    duration: null,
    ok: false,
    requestBody: { uploadId, chatId, attempt, transport },
    error,
  });
  useWsLog.getState().push({
    dir: '✗ err',
    event: `upload:${event}`,
    payload: { uploadId, chatId, attempt, status, error },
  });
}
