/*
 * Keeps asking the service about attachments in background processing and writes their new states
 * into the chat store. The hook starts one loop for a chat. Each round reads the pending messages
 * from the store anew, fetches their states and patches the messages that have changed. The loop
 * ends when nothing is pending, and starts again when the onReturn callback runs or the hook gets
 * other arguments.
 */
import { useEffect } from 'react';
import type { Attachment, Message } from '../core/records/message';
import { messagesOf, useChatStore } from '../core/stores/chat-store';
import { numericMessageId } from '../core/text/ids';
import { asRecord, toText } from '../core/text/values';
import { mediaUrlIdentity } from '../message/media/media-urls';
import { onReturn } from '../core/on-return';
import { fetchMediaStatus } from './conversation-api';

/**
 * The most messages in one request. Those beyond the first 100 get their turn once earlier ones
 * are no longer pending.
 */
const IDS_AT_ONCE = 100;
const STEP_MS = 5000;
const LAST_DELAY_MS = 60_000;
const POLLS_PER_STEP = 12;

/** Asks the service about media that it is still processing. `messageIds` are joined with commas. */
export function useMediaStatusPolling(chatId: string | null, messageIds: string): void {
  // The ids only trigger the effect: poll takes its own from the store. A string is compared by
  // value, so a render with the same ids leaves the loop and its counters alone, while a new array
  // would restart it.
  useEffect(() => {
    if (!chatId || !messageIds) return;
    const polling = startPolling(chatId);
    const stopListening = onReturn(polling.poll);
    polling.poll();
    return () => {
      polling.stop();
      stopListening();
    };
  }, [chatId, messageIds]);
}

/** The messages with files that the service is still working on. */
export const backgroundProcessingMessageIds = (messages: readonly Message[]): string[] =>
  messages
    .filter(({ attachments = [] }) => attachments.some(({ meta }) => meta?.backgroundProcessing === true))
    .map(numericMessageId)
    .filter((id) => id !== null)
    .slice(0, IDS_AT_ONCE);

/** The pause before the next poll, after this many successful polls or this many failures in a row. */
export function pollDelay(successes: number, failures: number): number {
  // Two failures give 5000 * 4 = 20,000; without failures, 12 successes give 5000 * 2 = 10,000.
  // The exponent stops at 4, where 80,000 is already above the limit.
  const delay =
    failures > 0 ? STEP_MS * 2 ** Math.min(failures, 4) : STEP_MS * (1 + Math.floor(successes / POLLS_PER_STEP));
  return Math.min(LAST_DELAY_MS, delay);
}

function startPolling(chatId: string) {
  const controller = new AbortController();
  const { signal } = controller;
  let timer: ReturnType<typeof setTimeout> | undefined;
  let isRunning = false;
  let successes = 0;
  let failures = 0;

  const poll = async () => {
    // A call from outside takes the place of the waiting poll, so there is never more than one
    // timer.
    clearTimeout(timer);
    // None of these returns sets a timer. On a hidden page the loop therefore rests until poll is
    // called from outside.
    if (signal.aborted || isRunning || document.visibilityState !== 'visible') return;
    const messageIds = backgroundProcessingMessageIds(messagesOf(chatId));
    if (messageIds.length === 0) return;
    isRunning = true;
    try {
      await updateMedia(chatId, messageIds, signal);
      successes += 1;
      failures = 0;
    } catch {
      failures += 1; // The next poll then comes later.
    }
    isRunning = false;
    // The loop may have been stopped during the request, when there was no timer to clear. Without
    // this check it would go on after the unmount.
    if (!signal.aborted) timer = setTimeout(() => void poll(), pollDelay(successes, failures));
  };

  return {
    poll: () => void poll(),
    stop: () => {
      clearTimeout(timer);
      controller.abort();
    },
  };
}

async function updateMedia(chatId: string, messageIds: string[], signal: AbortSignal): Promise<void> {
  const entries = await fetchMediaStatus(chatId, messageIds, signal);
  // Reads the store again, because messages may have changed during the request.
  for (const message of messagesOf(chatId)) {
    const patch = mediaStatusPatch(message, entries);
    if (patch) useChatStore.getState().patchMessage(chatId, message.id, patch);
  }
}

type StatusEntry = Record<string, unknown>;

/** The changes to a message from new states of its files. Null when nothing changes. */
export function mediaStatusPatch(message: Message, entries: readonly StatusEntry[]): Partial<Message> | null {
  // A message can have several files, so the id alone does not identify an entry. A file without a
  // URL matches nothing.
  const find = (url: string | undefined) =>
    entries.find(
      (entry) =>
        String(entry.messageId) === message.id &&
        url &&
        mediaUrlIdentity(toText(entry.url) ?? '') === mediaUrlIdentity(url),
    );
  const known = message.attachments ?? [];
  const attachments = known.map((file) => withStatus(file, find(file.url)));
  // withStatus returns the same object when a file has no news, so comparing references is enough.
  // A message without attachments ends here too, since every holds for an empty list.
  if (attachments.every((file, index) => file === known[index])) return null;
  const { mediaUrl, file } = message;
  return {
    attachments,
    mediaUrl: toText(find(mediaUrl)?.downloadUrl) ?? mediaUrl,
    file: file && { ...file, url: toText(find(file.url)?.downloadUrl) ?? file.url },
  };
}

function withStatus(file: Attachment, entry: StatusEntry | undefined): Attachment {
  const size = entry?.size;
  // An entry without a valid size is ignored as a whole, including its download URL.
  if (!entry || typeof size !== 'number' || !Number.isSafeInteger(size) || size < 0) return file;
  const downloadUrl = toText(entry.downloadUrl);
  const mime = toText(entry.mime) || file.mime;
  const meta = { ...file.meta, ...asRecord(entry.meta) };
  // Of meta only the processing flag is compared. A new width alone does not count as a change.
  const isSame =
    size === file.size &&
    mime === file.mime &&
    Boolean(meta.backgroundProcessing) === Boolean(file.meta?.backgroundProcessing) &&
    (!downloadUrl || downloadUrl === file.downloadUrl);
  if (isSame) return file;
  const url = downloadUrl ?? file.url;
  // The URL is also kept as downloadUrl, which the comparison above uses when the next state
  // arrives.
  return { ...file, url, downloadUrl: url, size, sizeBytes: size, mime, meta };
}
