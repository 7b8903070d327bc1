import { create } from 'zustand';
import type { NewChatFields } from './create-chats';

export type NewChatKind = 'group' | 'channel' | 'bot';

const EMPTY: NewChatFields = { name: '', login: '', description: '', members: [] };
const NOTHING = { group: EMPTY, channel: EMPTY, bot: EMPTY };

/** What the user has typed for a new chat. It outlives the dialog, so that a press beside the dialog loses nothing. */
export const useNewChatDraft = create<Record<NewChatKind, NewChatFields>>()(() => NOTHING);

export const patchNewChatDraft = (kind: NewChatKind, patch: Partial<NewChatFields>): void =>
  useNewChatDraft.setState((drafts) => ({ [kind]: { ...drafts[kind], ...patch } }));

/** Empties the form after its chat was created, unless the user has already begun another one. */
export function finishNewChatDraft(kind: NewChatKind, created: NewChatFields): void {
  if (useNewChatDraft.getState()[kind] === created) patchNewChatDraft(kind, EMPTY);
}
