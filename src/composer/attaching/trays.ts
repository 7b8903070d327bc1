/**
 * The files that wait in the composers until their messages are sent. Each chat has its own tray, so the files stay
 * when the component closes. An edited message has a separate tray.
 */

import { create } from 'zustand';
import type { Message } from '../../core/records/message';
import { entryOf } from '../../core/text/values';
import { holdPage } from '../../platform/browser/page-hold';
import type { PickedUploadFile } from '../../upload/new-uploads';

export type PendingAttachment = PickedUploadFile;

const useTrays = create<Readonly<Record<string, readonly PendingAttachment[]>>>()(() => ({}));
const EMPTY: readonly PendingAttachment[] = [];

/** The id of the tray for the text at this place. */
export const trayIdOf = (placeId: string, editingMsg?: Pick<Message, 'id'> | null): string =>
  editingMsg ? `edit ${editingMsg.id}` : placeId;

export const usePendingAttachments = (trayId: string): readonly PendingAttachment[] =>
  useTrays((trays) => entryOf(trays, trayId) ?? EMPTY);

export const pendingAttachments = (trayId: string): readonly PendingAttachment[] =>
  entryOf(useTrays.getState(), trayId) ?? EMPTY;

export function setTray(trayId: string, files: readonly PendingAttachment[]): void {
  const { [trayId]: _old, ...others } = useTrays.getState();
  const trays = files.length > 0 ? { ...others, [trayId]: files } : others;
  useTrays.setState(trays, true);
  void holdPage(Object.keys(trays).length > 0, 'attachments');
}

/** Removes all waiting files and returns them. The caller then has to show and release them. */
export function takePendingAttachments(trayId: string): readonly PendingAttachment[] {
  const files = pendingAttachments(trayId);
  if (files.length > 0) setTray(trayId, []);
  return files;
}

/** Puts unsent files back, before those that the user has added since. */
export function giveBackAttachments(trayId: string, files: readonly PendingAttachment[]): void {
  if (files.length > 0) setTray(trayId, [...files, ...pendingAttachments(trayId)]);
}

/** Removes these files, or all. */
export function dropPendingAttachments(trayId: string, files = pendingAttachments(trayId)): void {
  const others = pendingAttachments(trayId).filter((file) => !files.includes(file));
  if (files.length > 0) setTray(trayId, others);
  files.forEach(releasePreview);
}

export const movePendingAttachments = (fromTrayId: string, toTrayId: string): void =>
  giveBackAttachments(toTrayId, takePendingAttachments(fromTrayId));

function releasePreview({ url }: PendingAttachment): void {
  if (url?.startsWith('blob:')) URL.revokeObjectURL(url);
}
