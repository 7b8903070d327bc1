/**
 * The files that wait in the composers until their messages are sent. They stand in a tray for each chat, so that they
 * outlive the component on screen, and a message that is being edited has a tray of its own.
 */

import { create } from 'zustand';
import type { Message } from '../../core/records/message';
import { holdPage } from '../../platform/page-hold';
import type { PickedUploadFile } from '../../upload/new-uploads';

export type PendingAttachment = PickedUploadFile;

const useTrays = create<Readonly<Record<string, readonly PendingAttachment[]>>>()(() => ({}));
const EMPTY: readonly PendingAttachment[] = [];

/** The tray of what is being written at a place. */
export const trayIdOf = (placeId: string, editingMsg?: Pick<Message, 'id'> | null): string =>
  editingMsg ? `${placeId}/${editingMsg.id}` : placeId;

export const usePendingAttachments = (trayId: string): readonly PendingAttachment[] =>
  useTrays((trays) => trays[trayId] ?? EMPTY);

export const pendingAttachments = (trayId: string): readonly PendingAttachment[] =>
  useTrays.getState()[trayId] ?? EMPTY;

export function setTray(trayId: string, files: readonly PendingAttachment[]): void {
  const { [trayId]: _old, ...others } = useTrays.getState();
  const trays = files.length > 0 ? { ...others, [trayId]: files } : others;
  useTrays.setState(trays, true);
  void holdPage(Object.keys(trays).length > 0, 'attachments');
}

/** Hands over everything that waits; whoever takes it shows and releases it from now on. */
export function takePendingAttachments(trayId: string): readonly PendingAttachment[] {
  const files = pendingAttachments(trayId);
  if (files.length > 0) setTray(trayId, []);
  return files;
}

/** What was not sent stands before what was chosen since. */
export function giveBackAttachments(trayId: string, files: readonly PendingAttachment[]): void {
  if (files.length > 0) setTray(trayId, [...files, ...pendingAttachments(trayId)]);
}

export const dropPendingAttachments = (trayId: string): void => takePendingAttachments(trayId).forEach(releasePreview);

/** A placeholder has become a real chat. */
export const movePendingAttachments = (placeholderId: string, chatId: string): void =>
  giveBackAttachments(chatId, takePendingAttachments(placeholderId));

export const forgetPendingAttachments = (): void => Object.keys(useTrays.getState()).forEach(dropPendingAttachments);

export function releasePreview({ url }: PendingAttachment): void {
  if (url?.startsWith('blob:')) URL.revokeObjectURL(url);
}
