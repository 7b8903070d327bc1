import { useEffect, useEffectEvent } from 'react';
import type { Turn } from './viewer-gestures';
import { type ViewerView, ZOOM_STEP } from './viewer-view';

interface ViewerKeys {
  view: ViewerView;
  /** Whether the viewer is on top, without a menu or dialog over it. */
  isOnTop: () => boolean;
  isZoomable: boolean;
  turn: (direction: Turn) => void;
}

/** These elements use the keys themselves. */
const KEY_CONTROLS = 'input, textarea, select, audio, [contenteditable=""], [contenteditable="true"]';

/** Arrow keys lead to other items. Plus, minus and zero change the zoom. */
export function useViewerKeys({ view, isOnTop, isZoomable, turn }: ViewerKeys): void {
  const actionOf = (key: string): (() => void) | undefined => {
    if (key === 'ArrowLeft') return () => turn(-1);
    if (key === 'ArrowRight') return () => turn(1);
    if (!isZoomable) return undefined;
    const { zoom } = view.state.getState();
    if (key === '+' || key === '=') return () => view.zoomTo(zoom * ZOOM_STEP);
    if (key === '-') return () => view.zoomTo(zoom / ZOOM_STEP);
    return key === '0' ? view.reset : undefined;
  };

  const handleKeyDown = useEffectEvent((event: KeyboardEvent) => {
    const isTaken = event.defaultPrevented || event.ctrlKey || event.metaKey || event.altKey;
    if (isTaken || !isOnTop() || (event.target instanceof Element && event.target.closest(KEY_CONTROLS))) return;
    const action = actionOf(event.key);
    if (!action) return;
    event.preventDefault();
    action();
  });

  useEffect(() => {
    const listener = (event: KeyboardEvent) => handleKeyDown(event);
    window.addEventListener('keydown', listener);
    return () => window.removeEventListener('keydown', listener);
  }, []);
}
