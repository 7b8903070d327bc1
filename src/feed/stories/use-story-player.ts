import { useState } from 'react';
import type { Story } from './stories-api';

interface PlayerState {
  index: number;
  /** Whether a finger holds the story. */
  isPaused: boolean;
  /** Whether the whole caption is open. */
  isExpanded: boolean;
  /** Whether no other story was shown before. */
  isStart: boolean;
}

const at = (index: number, isStart = false): PlayerState => ({ index, isPaused: false, isExpanded: false, isStart });

/** Moves through the stories of all authors. Each story starts from its beginning. */
export function useStoryPlayer(stories: readonly Story[], startId: string, onClose: () => void) {
  const [state, setState] = useState(() =>
    at(
      Math.max(
        0,
        stories.findIndex(({ id }) => id === startId),
      ),
      true,
    ),
  );
  const { index, isPaused, isExpanded, isStart } = state;
  return {
    index,
    isPaused,
    isExpanded,
    isStart,
    hold: (isHeld: boolean) => setState((shown) => ({ ...shown, isPaused: isHeld })),
    toggleCaption: () => setState({ ...state, isExpanded: !isExpanded }),
    next: () => (index + 1 < stories.length ? setState(at(index + 1)) : onClose()),
    previous: () => {
      if (index > 0) setState(at(index - 1));
    },
  };
}
