/*
 * Joins two sources of shared content, an app event and a repeated question to the phone, into one
 * callback. Both end in `accept`, which brings the payload into one shape, drops empty shares and
 * compares the rest with the key of the last share.
 */
import { startBurstPoll } from '../../core/burst-poll';
import { onAppEvent } from '../../core/events';
import { asRecord, isRecord, recordsOf, toTrimmedString } from '../../core/text/values';
import { consumeNativePendingShare } from '../../platform/phone/pending-items';

/** Content shared from another app. The files are described by the phone. */
export interface IncomingShare {
  text: string;
  files: Record<string, unknown>[];
}

/** Passes on content from other apps, each item once. Returns a function that stops this. */
export function watchSharedContent(onShare: (share: IncomingShare) => void): () => void {
  // Remembers one share only: A, A is passed on once, but A, B, A three times. Each watcher has
  // its own memory.
  let lastKey = '';
  const accept = (payload: unknown) => {
    const share = readShare(payload);
    const key = JSON.stringify([share.text, share.files.map(({ path, name, size }) => [path, name, size])]);
    if ((!share.text && share.files.length === 0) || key === lastKey) return;
    lastKey = key;
    onShare(share);
  };

  const stopListening = onAppEvent('chatShareReceived', accept);
  const stopAsking = startBurstPoll(async () => accept(await consumeNativePendingShare()));
  return () => {
    stopListening();
    stopAsking();
  };
}

function readShare(payload: unknown): IncomingShare {
  const { text, files } = asRecord(typeof payload === 'string' ? parseShare(payload) : payload);
  return { text: toTrimmedString(text), files: recordsOf(files) };
}

function parseShare(payload: string): unknown {
  try {
    const share: unknown = JSON.parse(payload);
    // The text "2026" is valid JSON but gives a number, so the raw string is kept as the text.
    return isRecord(share) ? share : { text: payload };
  } catch {
    return { text: payload };
  }
}
