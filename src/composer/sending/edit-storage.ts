/**
 * The new texts of messages on this device. Each belongs to its user. Those of secret chats, and of signed-out users, are
 * sealed.
 */

import { isSealedText, sealLocalValue, sealText, unsealText } from '../../core/cache/device-seal';
import { createTaskQueue } from '../../core/cache/task-queue';
import { findChat } from '../../core/stores/chat-store';
import { getRememberedUserId, getSignedInUserId } from '../../core/stores/signed-in-user';
import { localKeys, readLocalValue, storeLocalValue } from '../../platform/browser/local-storage';
import { holdPage, whileStoring } from '../../platform/browser/page-hold';

const KEY_START = 'chat-edit-';

const ownKeys = (userId = getSignedInUserId()): string => `${KEY_START}${userId}:`;

/** Sealing takes a moment. What is removed meanwhile must not be stored afterwards. */
const inOrder = createTaskQueue();

/** Null removes the edit. One that cannot be stored lasts as long as the page. */
export async function storeEdit(messageId: string, edit: { chatId: string } | null): Promise<void> {
  const key = ownKeys() + messageId;
  const text = edit && JSON.stringify(edit);
  const store = async () => storeLocalValue(key, text && !isReadable(edit.chatId) ? await sealText(text) : text);
  const isStored = await whileStoring(inOrder(store)).catch(() => false);
  void holdPage(!isStored && edit !== null, key);
}

const isReadable = (chatId: string): boolean => (findChat(chatId)?.kind ?? 'secret') !== 'secret';

/** The messages of which the device has a new text of the signed-in user. */
export const listStoredEdits = (): string[] => localKeys(ownKeys()).map((key) => key.slice(ownKeys().length));

/** Null if there is none, or if its key is lost. Fails if it cannot be opened now. */
export async function readStoredEdit(messageId: string): Promise<unknown> {
  const text = readLocalValue(ownKeys() + messageId);
  return JSON.parse((text && isSealedText(text) ? await unsealText(text) : text) ?? 'null');
}

/** Leaves no readable text of a user who is not signed in. */
export async function sealLeftEdits(): Promise<void> {
  const left = localKeys(KEY_START).filter((key) => !key.startsWith(ownKeys(getRememberedUserId())));
  await Promise.all(left.map(sealLocalValue));
}
