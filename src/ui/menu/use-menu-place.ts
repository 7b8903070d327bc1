import { type RefObject, useEffect, useEffectEvent, useLayoutEffect } from 'react';
import type { MenuPoint } from './context-menu-position';

const MARGIN = 8;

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

/**
 * Places a menu at a point and keeps it inside the window. Sets `data-opens` to "up" or "down" when the menu has its
 * place. `content` is a text that changes whenever the menu's size may change.
 */
export function useMenuPlace(
  menuRef: RefObject<HTMLElement | null>,
  { x, y, endsAtX, opensUp }: MenuPoint,
  content: string,
): void {
  const update = useEffectEvent(() => {
    const element = menuRef.current;
    if (!element) return;
    const size = { width: element.offsetWidth, height: element.offsetHeight };
    const place = placeMenu({ x, y, endsAtX, opensUp }, size, menuBounds());
    element.style.left = `${place.x}px`;
    element.style.top = `${place.y}px`;
    element.dataset.opens = place.opensUp ? 'up' : 'down';
  });

  useLayoutEffect(() => update(), [x, y, opensUp, content]);

  useEffect(() => {
    const handleChange = () => update();
    const viewport = window.visualViewport;
    window.addEventListener('resize', handleChange);
    viewport?.addEventListener('resize', handleChange);
    viewport?.addEventListener('scroll', handleChange);
    return () => {
      window.removeEventListener('resize', handleChange);
      viewport?.removeEventListener('resize', handleChange);
      viewport?.removeEventListener('scroll', handleChange);
    };
  }, []);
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
function menuBounds(): Bounds {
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

const clamp = (value: number, low: number, high: number): number => Math.max(low, Math.min(value, high));
