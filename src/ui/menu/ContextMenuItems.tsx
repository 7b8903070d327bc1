/*
 * Draws one level of a menu as buttons and dividers and reports a choice with the item and its
 * index. The markup also carries what the keyboard handler reads: it finds the enabled buttons by
 * their role, recognizes a submenu by `aria-haspopup` and takes the grid position from
 * `data-number`.
 */
import { type RefObject, useId } from 'react';
import { cn } from '../cn';
import type { ContextMenuItem } from './context-menu-items';
import { MENU_ICON_MAP } from './menu-icons';
import { TCIcon } from '../look/TCIcon';
import styles from './ContextMenu.module.css';

interface ContextMenuItemsProps {
  items: readonly ContextMenuItem[];
  listRef: RefObject<HTMLDivElement | null>;
  isGrid: boolean;
  /**
   * `index` counts dividers too, so it equals the button's `data-index`.
   */
  onChoose: (item: ContextMenuItem, index: number) => void;
}

/** The items of one level of a context menu. */
export function ContextMenuItems({ items, listRef, isGrid, onChoose }: ContextMenuItemsProps) {
  const id = useId();
  // Dividers get no number, because the arrow keys tell the left column from the right by even and
  // odd numbers. In "copy, divider, pin", pin has index 2 but number 1, which puts it in the right
  // column.
  const commands = items.filter((item) => !item.divider);
  return (
    <div ref={listRef} className={styles.items} role="presentation">
      {items.map((item, index) =>
        item.divider ? (
          <hr key={index} className={styles.divider} />
        ) : (
          <button
            key={index}
            type="button"
            role="menuitem"
            tabIndex={-1}
            data-index={index}
            data-number={isGrid ? commands.indexOf(item) : undefined}
            aria-haspopup={hasSubmenu(item) ? 'menu' : undefined}
            aria-expanded={hasSubmenu(item) ? false : undefined}
            aria-describedby={item.description ? `${id}${index}` : undefined}
            disabled={item.disabled}
            data-guarded={item.danger || undefined}
            className={cn(styles.item, item.danger && styles.danger)}
            onClick={() => onChoose(item, index)}
          >
            <span className={styles.icon}>
              {item.icon && <TCIcon name={MENU_ICON_MAP[item.icon] ?? item.icon} size={17} />}
            </span>
            <span className={styles.label}>{item.label}</span>
            {item.description && (
              <span id={`${id}${index}`} hidden>
                {item.description}
              </span>
            )}
            {hasSubmenu(item) && (
              <span className={styles.icon}>
                <TCIcon name="chev-r" size={15} />
              </span>
            )}
          </button>
        ),
      )}
    </div>
  );
}

/**
 * An empty submenu counts as none, so such an item runs its own action.
 */
export const hasSubmenu = (item: ContextMenuItem): boolean => (item.submenu?.length ?? 0) > 0;
