/** The points at which context menus open. */

import type { MouseEvent } from 'react';

const GAP = 7;

export interface MenuPoint {
  x: number;
  y: number;
  /** Whether the menu ends at `x` instead of starting there. */
  endsAtX?: boolean;
  /** Whether the menu opens upwards, to keep the part below the point visible. */
  opensUp?: boolean;
}

/** For a menu at the pointer. A press of a key has no place, so the menu then opens below the pressed element. */
export function menuPointAt({ clientX, clientY, currentTarget }: MouseEvent): Pick<MenuPoint, 'x' | 'y'> {
  if (clientX !== 0 || clientY !== 0) return { x: clientX, y: clientY };
  const { left, bottom } = currentTarget.getBoundingClientRect();
  return { x: left, y: bottom + GAP };
}

/** For the menu of a button: below the button, with the same right edge. */
export function menuPointBelow(button: Element): MenuPoint {
  const { right, bottom } = button.getBoundingClientRect();
  return { x: right, y: bottom + GAP, endsAtX: true };
}

/** Like `menuPointBelow`, but above the button. */
export function menuPointAbove(button: Element): MenuPoint {
  const { right, top } = button.getBoundingClientRect();
  return { x: right, y: top, endsAtX: true, opensUp: true };
}
