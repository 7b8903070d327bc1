import type { MouseEvent } from 'react';

/**
 * Whether a click ends a press of the mouse or a finger, so that its `pointerdown` came before. Keys click without one, and so
 * do screen readers in Firefox, where only the empty type tells it. Firefox 115 gives no click a type, but a source.
 */
export function isByPointer({ nativeEvent }: Pick<MouseEvent, 'nativeEvent'>): boolean {
  const { detail, pointerType, mozInputSource } = nativeEvent as PointerEvent & { mozInputSource?: number };
  return detail > 0 && pointerType !== '' && mozInputSource !== 0;
}
