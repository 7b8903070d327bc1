import type { MouseEvent } from 'react';

/**
 * Whether a click ends a press of the mouse or a finger, so that its `pointerdown` came before. Keys click without one, and so
 * do screen readers in Firefox, where only the empty type tells it. Older browsers give no click a type.
 */
export const isByPointer = ({ detail, nativeEvent }: MouseEvent): boolean =>
  detail > 0 && (nativeEvent as PointerEvent).pointerType !== '';
