import { create } from 'zustand';
import { onAppEvent } from '../core/events';
import { entryOf } from '../core/text/values';

export interface PollDraft {
  question: string;
  answers: readonly { id: number; text: string }[];
  description: string;
  coverUrl: string | null;
  rules: { anonymous: boolean; multiple: boolean; allowRevote: boolean };
}

const EMPTY: PollDraft = {
  question: '',
  answers: [{ id: 0, text: '' }],
  description: '',
  coverUrl: null,
  rules: { anonymous: false, multiple: false, allowRevote: true },
};

/** The poll that the user is writing in each chat. It outlives the form, so that a press beside the form loses nothing. */
const usePollDrafts = create<Readonly<Record<string, PollDraft>>>()(() => ({}));

export const usePollDraft = (placeId: string): PollDraft =>
  usePollDrafts((drafts) => entryOf(drafts, placeId) ?? EMPTY);

export const patchPollDraft = (placeId: string, patch: Partial<PollDraft>): void =>
  usePollDrafts.setState((drafts) => ({ [placeId]: { ...EMPTY, ...entryOf(drafts, placeId), ...patch } }));

onAppEvent('chat-replaced', ({ placeholderId, chatId }) => {
  const draft = entryOf(usePollDrafts.getState(), placeholderId);
  if (draft) usePollDrafts.setState({ [placeholderId]: EMPTY, [chatId]: draft });
});

/** Empties the form after its poll was created, unless the user has already begun another one. */
export function finishPollDraft(created: PollDraft): void {
  // The poll may have given its chat another id.
  for (const [placeId, draft] of Object.entries(usePollDrafts.getState())) {
    if (draft === created) patchPollDraft(placeId, EMPTY);
  }
}
