import { create } from 'zustand';
import { onAccountReset } from '../../core/session';
import { holdPage } from '../../platform/page-hold';
import type { StoryAudience } from './stories-api';

interface StoryDraft {
  isOpen: boolean;
  caption: string;
  files: readonly File[];
  audience: StoryAudience;
  isPublishing: boolean;
  /** What went wrong last with any story: stands in the composer, or under the strip while that is closed. */
  error: string;
}

const EMPTY: StoryDraft = {
  isOpen: false,
  caption: '',
  files: [],
  audience: 'friends',
  isPublishing: false,
  error: '',
};

/** The story that the user is making. It outlives the strip, which goes while chats are being selected. */
export const useStoryDraft = create<StoryDraft>()(() => EMPTY);

export const patchStoryDraft = (patch: Partial<StoryDraft>): void => useStoryDraft.setState(patch);
export const openStoryComposer = (): void => patchStoryDraft({ isOpen: true, error: '' });

onAccountReset(() => patchStoryDraft(EMPTY));
useStoryDraft.subscribe(({ files, isPublishing }) => void holdPage(files.length > 0 || isPublishing, 'story'));

let answeredSignal = 0;

/** Opens the composer for a wish from outside, once. */
export function answerCreateSignal(signal: number): void {
  if (signal <= 0 || signal === answeredSignal) return;
  answeredSignal = signal;
  openStoryComposer();
}
