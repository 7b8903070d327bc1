/** The new texts of messages that the service does not have yet. Each is also stored on the device, for later pages. */

import { create } from 'zustand';
import { storeEdit } from '../composer/sending/edit-storage';
import type { Message } from '../core/records/message';
import { entryOf } from '../core/text/values';
import { holdPage } from '../platform/browser/page-hold';
import { holdAlone } from '../platform/browser/page-locks';

export interface UnsavedEdit extends NewTexts {
  chatId: string;
  message: EditedMessage;
}

type EditedMessage = Pick<Message, 'id' | 'topicId' | 'parentMessageId'>;

interface NewTexts {
  /** What the user has begun, or the service has refused. It returns when the message is edited again. */
  begun?: string;
  /** What is being saved. The chat shows it already. */
  sent?: SentText;
  /** Whether new files of the message are being uploaded. Who sets this to false cancels that. */
  isUploading?: boolean;
}

export interface SentText {
  text: string;
  /** What the service may have instead: the replaced text, and the user's earlier ones on their way. */
  former: readonly string[];
  /** Whether new files go with it. */
  hasFiles: boolean;
}

interface UnsavedEdits {
  /** By message id. */
  edits: Readonly<Record<string, UnsavedEdit>>;
  /** The message whose text stands in the field. */
  openId: string | null;
}

export const useUnsavedEdits = create<UnsavedEdits>()(() => ({ edits: {}, openId: null }));

export const findEdit = (messageId: string): UnsavedEdit | undefined =>
  entryOf(useUnsavedEdits.getState().edits, messageId);

/** Changes what is known of a message's new texts, here and on the device. Without a text, nothing stays. */
export function updateEdit(chatId: string, message: EditedMessage, texts: NewTexts): void {
  const { id, topicId, parentMessageId } = message;
  const { [id]: known, ...others } = useUnsavedEdits.getState().edits;
  const edit = { chatId, message: { id, topicId, parentMessageId }, ...known, ...texts };
  const isUnsaved = edit.begun !== undefined || edit.sent !== undefined;
  if (!known && !isUnsaved) return;
  useUnsavedEdits.setState({ edits: isUnsaved ? { ...others, [id]: edit } : others });
  void storeEdit(id, isUnsaved ? edit : null);
  if (!known) void ownEdit(id);
}

export const forgetEdit = ({ chatId, message }: UnsavedEdit): void =>
  updateEdit(chatId, message, { begun: undefined, sent: undefined });

/** Resolves when the service has accepted or refused all new texts of these messages. */
export const untilDecided = (messageIds: readonly string[]): Promise<void> =>
  new Promise((resolve) => {
    const check = () => {
      if (messageIds.some((id) => findEdit(id)?.sent)) return;
      stop();
      resolve();
    };
    const stop = useUnsavedEdits.subscribe(check);
    check();
  });

/** The page that has an edit holds this lock. */
export const editLock = (messageId: string): string => `chat-edit:${messageId}`;

/**
 * Keeps other pages from an edit until it is saved or thrown away. `take` may first bring one here that no page has. Resolves
 * with false if another page has it.
 */
export async function ownEdit(messageId: string, take?: () => Promise<void>): Promise<boolean> {
  const release = await holdAlone(editLock(messageId));
  if (!release) return false;
  await take?.();
  const releaseAtEnd = () => {
    if (findEdit(messageId)) return;
    stop();
    release();
  };
  const stop = useUnsavedEdits.subscribe(releaseAtEnd);
  releaseAtEnd();
  return true;
}

/** What the chat says of a message's new text. Usage: `useUnsavedEdits(editStateOf(id))`. */
export const editStateOf =
  (messageId: string) =>
  ({ edits, openId }: UnsavedEdits): 'saving' | 'unsaved' | undefined => {
    const edit = entryOf(edits, messageId);
    if (edit?.sent) return 'saving';
    return edit && openId !== messageId ? 'unsaved' : undefined;
  };

/** A later page has the texts, but no files. And nobody should be interrupted in the middle of a sentence. */
useUnsavedEdits.subscribe(({ edits, openId }) => {
  const isHeld = ({ message, begun, sent, isUploading }: UnsavedEdit) =>
    isUploading || sent?.hasFiles || (begun !== undefined && message.id === openId);
  void holdPage(Object.values(edits).some(isHeld), 'edits');
});
