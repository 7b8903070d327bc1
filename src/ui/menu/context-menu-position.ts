/** Calculates the place of a context menu, and moves the focus in it. */

import type { MouseEvent } from 'react';

const MARGIN = 8;
const GAP = 7;

interface Bounds {
  left: number;
  top: number;
  right: number;
  bottom: number;
}

interface MenuPlace {
  x: number;
  y: number;
  opensUp: boolean;
}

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

/** Places a menu below a point, or above it if there is not enough space. The menu always stays inside the bounds. */
export function placeMenu(point: MenuPoint, size: { width: number; height: number }, bounds: Bounds): MenuPlace {
  const above = point.y - size.height - MARGIN;
  const shouldOpenUp = point.opensUp || point.y + size.height > bounds.bottom;
  const opensUp = shouldOpenUp && above >= bounds.top;
  return {
    x: clamp(point.endsAtX ? point.x - size.width : point.x, bounds.left, bounds.right - size.width),
    y: clamp(opensUp ? above : point.y, bounds.top, bounds.bottom - size.height),
    opensUp,
  };
}

/** The part of the window that a menu may cover, without the keyboard, the notch and the home bar. */
export function menuBounds(): Bounds {
  const viewport = window.visualViewport;
  const left = viewport?.offsetLeft ?? 0;
  const top = viewport?.offsetTop ?? 0;
  const root = getComputedStyle(document.documentElement);
  const pixels = (name: string) => Number.parseFloat(root.getPropertyValue(name)) || 0;
  const inset = (side: string) => pixels(`--ins-${side}`) + MARGIN;
  // On some phones, the viewport still includes the area of the keyboard.
  const aboveKeyboard = window.innerHeight - pixels('--keyboard-height');
  return {
    left: left + inset('left'),
    top: top + inset('top'),
    right: left + (viewport?.width ?? window.innerWidth) - inset('right'),
    bottom: Math.min(top + (viewport?.height ?? window.innerHeight), aboveKeyboard) - inset('bottom'),
  };
}

/** Focuses an item and scrolls its list to it. The page behind does not scroll. */
export function focusMenuItem(item: HTMLElement | null | undefined): void {
  item?.focus({ preventScroll: true });
  item?.scrollIntoView({ block: 'nearest' });
}

const clamp = (value: number, low: number, high: number): number => Math.max(low, Math.min(value, high));
