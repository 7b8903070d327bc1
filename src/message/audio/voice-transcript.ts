/** Transcripts of voice messages. The service makes them, and this device remembers them. */

import { STORAGE_ORIGIN } from '../../config';
import { resolveMediaUrl } from '../../core/cache/media-addresses';
import type { Message } from '../../core/records/message';
import { compareMessageIds, isNumericId } from '../../core/text/ids';
import { localKeys, readLocalValue, storeLocalValue } from '../../platform/browser/local-storage';

const KEY_START = 'voice-stt:';
const MAX_TRANSCRIPTS = 200;

const voiceTranscriptKey = ({ id }: Pick<Message, 'id'>): string => KEY_START + id;

export const readVoiceTranscript = (message: Message): string => readLocalValue(voiceTranscriptKey(message)) ?? '';

/** The words of a voice message that the service or this device already knows. */
export const knownTranscript = (message: Message): string =>
  message.kind === 'voice' ? message.attachments?.[0]?.transcription?.trim() || readVoiceTranscript(message) : '';

/** What people read below their voice messages now, by message id. */
export const shownTranscripts = new Map<string, string>();

/** Stores a transcript on this device. The oldest transcripts are removed when there are too many. */
export function storeVoiceTranscript(message: Message, transcript: string): void {
  storeLocalValue(voiceTranscriptKey(message), transcript);
  const ids = localKeys(KEY_START).map((key) => key.slice(KEY_START.length));
  const surplus = ids.toSorted(compareMessageIds).slice(0, -MAX_TRANSCRIPTS);
  for (const id of surplus) storeLocalValue(KEY_START + id, null);
}

/**
 * The address from which the service can read a recording. A message that was just sent may not have this address yet.
 * Then the message is loaded again once.
 */
export async function resolveVoiceAudioUrl(
  message: Message,
  reload?: () => Promise<Message | undefined>,
): Promise<string> {
  const known = objectStorageAudioUrl(message);
  if (known) return known;
  const reloaded = reload && isNumericId(message.id) ? await reload() : undefined;
  const url = reloaded && objectStorageAudioUrl(reloaded);
  if (url) return url;
  throw new Error(
    'Аудио ещё не загружено на сервер. Дождитесь отправки голосового сообщения и повторите распознавание.',
  );
}

function objectStorageAudioUrl({ attachments = [], mediaUrl }: Message): string | undefined {
  const [file] = attachments;
  return [file?.url, file?.downloadUrl, mediaUrl].find((address) => {
    const url = address ? resolveMediaUrl(address) : null;
    return url?.origin === new URL(STORAGE_ORIGIN).origin && !url.username && !url.password;
  });
}
