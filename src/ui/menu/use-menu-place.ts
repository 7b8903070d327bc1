import { type RefObject, useEffect, useEffectEvent, useLayoutEffect } from 'react';
import { menuBounds, type MenuPoint, placeMenu } from './context-menu-position';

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
