/*
 * Shows a menu of actions at a point, with nested submenus, an optional row of reactions and an
 * optional grid layout. The stack of open submenus decides the content: its last entry supplies
 * the items, or the `items` prop does while the stack is empty, and they are filtered and arranged
 * before they are drawn. A chosen item comes back with its index and either opens another level or
 * runs its action and closes the whole menu. Back and Escape leave one level at a time, while a
 * press outside closes everything.
 */
import { useLayoutEffect, useRef } from 'react';
import type { ContextMenuScope } from '../../core/menu-labels';
import { cn } from '../cn';
import { arrangeContextMenuItems, type ContextMenuItem } from './context-menu-items';
import type { MenuPoint } from './context-menu-position';
import { ContextMenuItems, hasSubmenu } from './ContextMenuItems';
import { ContextMenuReactions, type QuickReactions } from './ContextMenuReactions';
import { useCover } from '../layers/covers';
import { Layer } from '../layers/Layer';
import { TCIcon } from '../look/TCIcon';
import { useBackHandler } from '../hooks/use-back-handler';
import { useEscapeKey } from '../hooks/use-escape-key';
import { useReturningFocus } from '../layers/use-focus-inside';
import { useHiddenMenuLabels } from './use-hidden-menu-labels';
import { useMenuKeys } from './use-menu-keys';
import { useMenuPlace } from './use-menu-place';
import { useOutsidePress } from '../layers/use-outside-press';
import { type Submenu, useSubmenus } from './use-submenus';
import styles from './ContextMenu.module.css';

/** `x` and `y` are the position in the window where the menu opens. */
interface ContextMenuProps extends MenuPoint {
  items: readonly ContextMenuItem[];
  onClose: () => void;
  /** The title and subtitle tell assistive technology what the menu is for. */
  title?: string;
  subtitle?: string;
  layout?: 'list' | 'grid';
  quickReactions?: QuickReactions;
  /** Hides the items that the user has hidden for this kind of menu. */
  customizationScope?: ContextMenuScope;
}

/** The menu of actions for an item. */
export function ContextMenu({
  x,
  y,
  endsAtX,
  opensUp,
  items,
  onClose,
  title,
  subtitle,
  layout = 'list',
  quickReactions,
  customizationScope,
}: ContextMenuProps) {
  const menu = useRef<HTMLDivElement>(null);
  const list = useRef<HTMLDivElement>(null);
  const outside = useOutsidePress(onClose);
  useReturningFocus(menu);
  const { submenus, openSubmenu, goBack } = useSubmenus(menu, list);

  const submenu = submenus.at(-1);
  const hiddenLabels = useHiddenMenuLabels(customizationScope);
  // Submenus pass through the same filter, so a label hidden for this scope is missing on every
  // level.
  const shownItems = arrangeContextMenuItems(submenu?.items ?? items, hiddenLabels);
  // Only the first level can be a grid; a submenu is a list again, and its arrow keys follow one
  // column.
  const isGrid = layout === 'grid' && !submenu;
  const reactions = submenu ? undefined : quickReactions;
  // True only when items were passed but hiding and tidying left none of them. An open submenu or
  // a reaction row keeps the menu open.
  const isAllHidden = items.length > 0 && !submenu && !reactions && shownItems.length === 0;
  // The first level with 5 items and 6 emojis gives "0,5,6", and a submenu with 3 items gives
  // "1,3,". The changed text makes the hook measure and place the menu again.
  useMenuPlace(menu, { x, y, endsAtX, opensUp }, [submenus.length, shownItems.length, reactions?.emojis.length].join());

  const goBackOrClose = () => (submenu ? goBack() : onClose());
  useBackHandler(goBackOrClose);
  useCover(null, onClose);
  // Must run first, so that a dialog below the menu stays open.
  useEscapeKey(goBackOrClose, { capture: true });
  const handleKeyDown = useMenuKeys({ isGrid, onClose, onBack: submenu && goBack });

  // An empty menu would only block the next press.
  useLayoutEffect(() => {
    if (isAllHidden) onClose();
  }, [isAllHidden, onClose]);

  // The action runs before the menu closes, and an item without an action still closes it.
  const choose = (action: (() => void) | undefined) => {
    action?.();
    onClose();
  };
  const handleChoose = (item: ContextMenuItem, index: number) => {
    if (hasSubmenu(item)) openSubmenu(item, index);
    else choose(item.onClick);
  };

  // The key of the items is the depth, so React builds new buttons for each level instead of
  // reusing those of the previous one.
  return (
    <Layer>
      <div
        className={styles.layer}
        role="presentation"
        {...outside}
        onContextMenu={(event) => {
          // Suppresses the browser's own menu over the whole layer and hands a right click to the
          // same handler as a normal click.
          event.preventDefault();
          outside.onClick(event);
        }}
      >
        <section aria-label="Меню">
          <div
            ref={menu}
            role="menu"
            tabIndex={-1}
            aria-label={menuName(submenus, title, subtitle)}
            className={cn(styles.menu, isGrid && styles.grid)}
            onKeyDown={handleKeyDown}
          >
            {submenu && (
              <button
                type="button"
                role="menuitem"
                tabIndex={-1}
                aria-label="Назад к предыдущему меню"
                className={cn(styles.item, styles.back)}
                onClick={goBack}
              >
                <TCIcon name="back" size={17} />
                Назад
              </button>
            )}
            {reactions && <ContextMenuReactions {...reactions} onChoose={choose} />}
            <ContextMenuItems
              key={submenus.length}
              items={shownItems}
              listRef={list}
              isGrid={isGrid}
              onChoose={handleChoose}
            />
          </div>
        </section>
      </div>
    </Layer>
  );
}

function menuName(submenus: readonly Submenu[], title?: string, subtitle?: string): string {
  const parent = submenus.at(-2)?.title ?? title;
  // With submenus A and then B open, the name is "B, A"; with only A open, it is "A" and the
  // menu's title. Missing parts are left out, and the fixed text stands in when none remain.
  const names = submenus.length > 0 ? [submenus.at(-1)?.title, parent] : [title, subtitle];
  return names.filter(Boolean).join(', ') || 'Контекстное меню';
}
