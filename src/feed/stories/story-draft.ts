import { create } from 'zustand';
import { holdPage } from '../../platform/browser/page-hold';
import type { StoryAudience } from './stories-api';

interface StoryDraft {
  isOpen: boolean;
  caption: string;
  files: readonly File[];
  audience: StoryAudience;
  isPublishing: boolean;
  /** The last error of any story. It is shown in the composer, or under the strip while the composer is closed. */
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

/**
 * The story that the user is creating. It is stored outside the strip, because the strip disappears while chats are
 * being selected.
 */
export const useStoryDraft = create<StoryDraft>()(() => EMPTY);

export const patchStoryDraft = (patch: Partial<StoryDraft>): void => useStoryDraft.setState(patch);
export const openStoryComposer = (): void => patchStoryDraft({ isOpen: true, error: '' });

useStoryDraft.subscribe(({ files, isPublishing }) => void holdPage(files.length > 0 || isPublishing, 'story'));

let answeredSignal = 0;

/** Opens the composer when another part of the app asks for it, once for each signal. */
export function answerCreateSignal(signal: number): void {
  if (signal <= 0 || signal === answeredSignal) return;
  answeredSignal = signal;
  openStoryComposer();
}
