import { create } from 'zustand';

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

/** The poll that the user is writing. It outlives the form, so that a press beside the form loses nothing. */
export const usePollDraft = create<PollDraft>()(() => EMPTY);

export const patchPollDraft = (patch: Partial<PollDraft>): void => usePollDraft.setState(patch);

/** Empties the form after its poll was created, unless the user has already begun another one. */
export function finishPollDraft(created: PollDraft): void {
  if (usePollDraft.getState() === created) patchPollDraft(EMPTY);
}
