/**
 * The new texts of messages that the service does not have yet. They exist only in this page, so the browser asks before
 * it closes the page, and a new release waits.
 */

import { create } from 'zustand';
import type { Message } from '../core/records/message';
import { entryOf } from '../core/text/values';
import { holdPage } from '../platform/browser/page-hold';

export interface Edit {
  chatId: string;
  message: Message;
  text: string;
}

export interface SentEdit extends Edit {
  run: AbortController;
}

interface UnsavedEdits {
  /** What was begun or refused, by message id. It returns when the message is edited again. */
  kept: Readonly<Record<string, Edit>>;
  /** What is being saved, in the order of writing. The chats show these texts already. */
  sent: readonly SentEdit[];
  /** Those of them whose new files are still being uploaded. */
  uploads: readonly SentEdit[];
}

export const useUnsavedEdits = create<UnsavedEdits>()(() => ({ kept: {}, sent: [], uploads: [] }));

useUnsavedEdits.subscribe(({ kept, sent }) => void holdPage(sent.length > 0 || Object.keys(kept).length > 0, 'edits'));

export const findKeptEdit = (messageId: string): Edit | undefined =>
  entryOf(useUnsavedEdits.getState().kept, messageId);

export const keepEdit = (edit: Edit): void =>
  useUnsavedEdits.setState(({ kept }) => ({ kept: { ...kept, [edit.message.id]: edit } }));

export function forgetEdit(messageId: string): void {
  const { [messageId]: known, ...kept } = useUnsavedEdits.getState().kept;
  if (known) useUnsavedEdits.setState({ kept });
}

/** Whether a message is being saved. Usage: `useUnsavedEdits(isBeingSaved(id))`. */
export const isBeingSaved =
  (messageId: string) =>
  ({ sent }: UnsavedEdits): boolean =>
    sent.some(({ message }) => message.id === messageId);

/** Lists an edit for as long as the work takes. */
export async function whileListed<T>(list: 'sent' | 'uploads', edit: SentEdit, work: () => Promise<T>): Promise<T> {
  useUnsavedEdits.setState((state) => ({ [list]: [...state[list], edit] }));
  try {
    return await work();
  } finally {
    useUnsavedEdits.setState((state) => ({ [list]: state[list].filter((one) => one !== edit) }));
  }
}
