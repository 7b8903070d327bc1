/** Adds files to the text that they will be sent with, and removes them again. */

import { onAppEvent } from '../../core/events';
import { toWebViewFileUrl } from '../../platform/phone/files';
import { vibrateNotification } from '../../platform/browser/haptics';
import { holdPage } from '../../platform/browser/page-hold';
import { confirmAction } from '../../ui/layers/confirm-action';
import { measureMedia } from '../../upload/measure-media';
import { kindOfType, type PickedAttachment } from '../../upload/pick-attachments';
import { validateUploadFiles } from '../../upload/upload-limits';
import { dropPendingAttachments, type PendingAttachment, pendingAttachments, setTray } from './trays';

export const ROUND_IS_ALONE = 'Видеосообщение отправляется отдельно';

/** Adds chosen files. Fails with a message for the user when they cannot be sent together with the waiting files. */
export function addPickedFiles(trayId: string, picked: readonly PickedAttachment[], asFile = false): void {
  if (picked.length === 0) return;
  const waiting = pendingAttachments(trayId);
  if (waiting.some(({ kind }) => kind === 'round')) throw new Error(ROUND_IS_ALONE);
  checkUploadLimits(trayId, picked);
  addToTray(
    trayId,
    picked.map((file) => ({ ...file, kind: asFile ? 'file' : file.kind })),
  );
}

interface Recording extends Pick<PendingAttachment, 'kind' | 'durationSec' | 'shape'> {
  file: File;
}

/**
 * Adds a recording when it is finished, unless it is empty. It is never refused, because the user could not record it
 * again. Until then nobody else has it, and its chat may get another id.
 */
export async function addRecording(trayId: string, finishing: Promise<Recording | null>): Promise<void> {
  let place = trayId;
  const unfollow = onAppEvent('chat-replaced', ({ placeholderId, chatId }) => {
    if (place === placeholderId) place = chatId;
  });
  const holder = `recording ${trayId}`;
  void holdPage(true, holder);
  try {
    const recording = await finishing;
    if (recording) addToTray(place, [{ ...describeFile(recording.file), ...recording }]);
  } finally {
    unfollow();
    void holdPage(false, holder);
  }
}

/** Fails when the new and the waiting files are too many or too large together. */
function checkUploadLimits(trayId: string, files: readonly { size: number }[]): void {
  const refusal = validateUploadFiles([...pendingAttachments(trayId), ...files]);
  if (!refusal) return;
  vibrateNotification('error');
  throw new Error(refusal);
}

/** Removes a file after the user has confirmed this. */
export async function removePendingAttachment(trayId: string, id: string, title: string): Promise<void> {
  if (!(await confirmAction('Удалить вложение перед отправкой?', undefined, title))) return;
  const removed = pendingAttachments(trayId).filter((file) => file.id === id);
  dropPendingAttachments(trayId, removed);
}

const AUDIO_NAMES =
  /\.(?:mp3|m4a|m4b|aac|flac|ogg|oga|opus|wav|wave|wma|aif|aiff|aifc|alac|amr|mka|ac3|caf|mid|midi)$/i;

const isAudioFile = ({ type, name }: Pick<File, 'type' | 'name'>): boolean =>
  type.startsWith('audio/') || AUDIO_NAMES.test(name);

export function describeFile(file: File): PickedAttachment {
  const { name, size, type: mime } = file;
  const kind = kindOfType(mime);
  return { kind: kind === 'file' && isAudioFile(file) ? 'audio' : kind, name, size, mime, file };
}

function addToTray(trayId: string, files: readonly Omit<PendingAttachment, 'id' | 'url'>[]): void {
  const added = files.map((file): PendingAttachment => {
    const id = `${Date.now()}-${Math.random().toString(36).slice(2)}`;
    return { ...file, id, url: previewUrl(file) };
  });
  setTray(trayId, [...pendingAttachments(trayId), ...added]);
  // The message will need the dimensions at the moment of sending, so they are read now.
  for (const { url, kind } of added) void measureMedia(url, kind);
  // The code for sending files loads now, because the connection may be slow or missing later.
  import('../../upload/queue-operations').catch(() => {
    // The send button loads the code again.
  });
}

function previewUrl({ file, path, kind, mime }: Omit<PendingAttachment, 'id' | 'url'>): string | undefined {
  if (file) return URL.createObjectURL(file);
  const isShown = ['photo', 'video', 'round'].includes(kind) || /^(?:image|video)\//.test(mime);
  return path && isShown ? toWebViewFileUrl(path) : undefined;
}
