/** Uploads voice messages and video notes, and requests transcripts. */

import { apiClient } from '../core/api/api-client';
import { apiFetch } from '../core/api/api-fetch';
import type { Attachment } from '../core/records/message';
import { normalizeBytes } from '../core/text/bytes';
import { asRecord, isRecord } from '../core/text/values';
import { uploadMedia } from './upload-media';
import { reportApiUploadProgress, reportUploadDone, type UploadProgressCallback } from './upload-reports';

interface RecordingOptions {
  signal?: AbortSignal;
  onProgress?: UploadProgressCallback;
}

/** Uploads a voice message and resolves with its attachment. */
export async function uploadVoiceWithProgress(
  recording: Blob | File,
  durationSec: number | undefined,
  { signal, onProgress }: RecordingOptions = {},
): Promise<Attachment> {
  // A plain Blob has no name and a File can have an empty one. Both are sent as 'voice.webm'.
  const fileName = (recording instanceof File && recording.name) || 'voice.webm';
  const duration = durationSec ? String(durationSec) : undefined;
  const form = new FormData();
  form.append('files', recording, fileName);
  // The duration goes out under two names. Without the check in the loop, `append` would turn a
  // missing duration into the text "undefined". A duration of 0 and an empty type are left out as
  // well.
  const fields = { kind: 'voice', type: 'voice', mime: recording.type, duration, durationSec: duration };
  for (const [name, value] of Object.entries(fields)) if (value) form.append(name, value);

  const { data } = await apiClient.post('/media/voice', form, {
    signal,
    // The browser gives no total when it cannot compute the length, so the size of the recording
    // stands in.
    onUploadProgress: ({ loaded, total }) => reportApiUploadProgress(onProgress, loaded, total ?? recording.size),
  });
  reportUploadDone(onProgress, recording.size);

  const reply = asRecord(data);
  // The answer either wraps the record in `attachment` or is the record itself.
  const stored = asRecord(isRecord(reply.attachment) ? reply.attachment : reply) as Partial<Attachment>;
  const size = normalizeBytes(stored.sizeBytes ?? stored.size ?? recording.size);
  // The order decides who wins: `kind` and the sizes replace what the service sent, while in
  // `meta` the service's values replace the local duration.
  return {
    ...stored,
    kind: 'voice',
    mime: stored.mime || recording.type,
    name: stored.name || fileName,
    size,
    sizeBytes: size,
    meta: { ...(durationSec && { duration: durationSec }), ...stored.meta },
  };
}

/** Uploads a video note and resolves with its attachment. */
export async function uploadRoundWithProgress(
  recording: Blob | File,
  { signal, onProgress }: RecordingOptions = {},
): Promise<Attachment> {
  const isNamed = recording instanceof File && recording.name !== '';
  const file = isNamed ? recording : new File([recording], 'round.webm', { type: recording.type || 'video/webm' });
  // If the list comes back empty, `stored` is undefined. The result then has an empty `url` and
  // the size of the local file.
  const [stored] = await uploadMedia([file], onProgress, { signal, preserveOriginal: false, kind: 'round' });
  return {
    url: '',
    ...stored,
    kind: 'round',
    size: normalizeBytes(stored?.size) || file.size,
    sizeBytes: normalizeBytes(stored?.sizeBytes ?? stored?.size) || file.size,
  };
}

interface TranscriptionOptions {
  signal?: AbortSignal;
  startSec?: number;
  durationSec?: number;
  partIndex?: number;
  partsTotal?: number;
}

/** The transcript of a voice message. Empty when no speech was recognised. The caller sets the time limit. */
export async function transcribeVoice(
  url: string,
  lang = 'ru-RU',
  { signal, startSec, durationSec, partIndex, partsTotal }: TranscriptionOptions = {},
): Promise<string> {
  // The start is sent under two names with the same value.
  const numbers = { startSec, offsetSec: startSec, durationSec, partIndex, partsTotal };
  // Zero is finite and stays, so a first part with `startSec` 0 and `partIndex` 0 is sent in full.
  // Options that were not given drop out here.
  const known = Object.entries(numbers).filter(([, value]) => Number.isFinite(value));
  const body = JSON.stringify({ url, lang, ...Object.fromEntries(known) });
  const reply = await apiFetch('/media/voice/transcribe', { method: 'POST', body, signal, timeoutMs: null });
  return String(asRecord(reply).text ?? '').trim();
}
