import type { MouseEvent } from 'react';
import { isPressSpent } from '../core/user-acts';

/**
 * Whether a click ends a press of the mouse or a finger, so that its `pointerdown` came before. Keys click without one, and so
 * do screen readers in Firefox, where only the empty type tells it. Older browsers give no click a type.
 */
export const isByPointer = ({ detail, nativeEvent }: MouseEvent): boolean =>
  detail > 0 && (nativeEvent as PointerEvent).pointerType !== '';

/** Whether a click only ends a press that has already acted (`spendPress`). Keys and voice control press anew. */
export const isSpent = (click: MouseEvent): boolean => isPressSpent() && isByPointer(click);
