/*
 * Three menu actions that save the files of a message: one for voice messages, one for round
 * videos and one for the remaining kinds. Their conditions exclude one another, so a message is
 * offered at most one of them, and none if it has no files. All three take their files from
 * `filesOf` and hand them to `save` with their own way of naming.
 */
import type { MediaAttachmentRef } from '../../core/api/media-cleanup';
import { getMessageMediaAttachments } from '../../core/api/message-deletion';
import { MESSAGE_MENU } from '../../core/menu-labels';
import type { Message } from '../../core/records/message';
import { downloadFiles } from '../../message/media/download';
import { attachmentDownloadName, voiceDownloadName } from './download-names';
import type { MessageAction } from './message-action';

export const download: MessageAction = {
  label: ({ message }) => (filesOf(message).length > 1 ? MESSAGE_MENU.downloadAll : MESSAGE_MENU.download),
  icon: 'download',
  isAdvanced: true,
  // Voice and round messages are left to the two actions below.
  isOffered: ({ message }) => message.kind !== 'voice' && message.kind !== 'round' && filesOf(message).length > 0,
  run: ({ message }) => save(filesOf(message), (file, index) => attachmentDownloadName(file, message.id, index)),
};

export const downloadVoice: MessageAction = {
  label: MESSAGE_MENU.downloadVoice,
  icon: 'download',
  isAdvanced: true,
  isOffered: ({ message }) => message.kind === 'voice' && filesOf(message).length > 0,
  run: ({ message }) => save(filesOf(message).slice(0, 1), () => voiceDownloadName(message)),
};

export const downloadRound: MessageAction = {
  label: MESSAGE_MENU.downloadRound,
  icon: 'download',
  isAdvanced: true,
  isOffered: ({ message }) => message.kind === 'round' && filesOf(message).length > 0,
  // Only the first file is saved, so the index is left at its default and a built name ends in 1.
  run: ({ message }) => save(filesOf(message).slice(0, 1), (file) => attachmentDownloadName(file, message.id)),
};

const filesOf = (message: Message): MediaAttachmentRef[] => getMessageMediaAttachments(message);

/**
 * The names are made before the download starts, and the index is the place in the list: a third
 * file without a name in message 42 ends in '42-3'. The download is not awaited.
 */
function save(files: readonly MediaAttachmentRef[], nameOf: (file: MediaAttachmentRef, index: number) => string): void {
  const named = files.map((file, index) => ({
    url: file.downloadUrl ?? file.url ?? '',
    name: nameOf(file, index),
    mime: file.mime,
  }));
  void downloadFiles(named);
}
