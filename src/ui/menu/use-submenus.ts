import { type RefObject, useLayoutEffect, useRef, useState } from 'react';
import type { ContextMenuItem } from './context-menu-items';
import { shieldFromSecondPress } from '../second-press';
import { focusMenuItem } from './context-menu-keys';

export interface Submenu {
  title: string;
  items: readonly ContextMenuItem[];
  /** The index of the item that has opened the submenu, and the scroll position of its level. */
  triggerIndex: number;
  scrollTop: number;
}

/** The open submenus of a context menu, outermost first. Also moves the focus when one opens or closes. */
export function useSubmenus(menuRef: RefObject<HTMLElement | null>, listRef: RefObject<HTMLElement | null>) {
  const [submenus, setSubmenus] = useState<readonly Submenu[]>([]);
  const left = useRef<Submenu | undefined>(undefined);

  const openSubmenu = (item: ContextMenuItem, index: number) => {
    const opened: Submenu = {
      title: item.label ?? 'Ещё действия',
      items: item.submenu ?? [],
      triggerIndex: index,
      scrollTop: listRef.current?.scrollTop ?? 0,
    };
    setSubmenus([...submenus, opened]);
  };

  const goBack = () => {
    left.current = submenus.at(-1);
    setSubmenus(submenus.slice(0, -1));
  };

  useLayoutEffect(() => {
    shieldFromSecondPress();
    const items = listRef.current;
    if (!items) return;
    items.scrollTop = left.current?.scrollTop ?? 0;
    const trigger = left.current && items.querySelector<HTMLElement>(`[data-index="${left.current.triggerIndex}"]`);
    left.current = undefined;
    const firstItem = items.querySelector<HTMLElement>('button:enabled');
    focusMenuItem(
      trigger ?? firstItem ?? menuRef.current?.querySelector<HTMLElement>('button:enabled') ?? menuRef.current,
    );
  }, [submenus.length, menuRef, listRef]);

  return { submenus, openSubmenu, goBack };
}
