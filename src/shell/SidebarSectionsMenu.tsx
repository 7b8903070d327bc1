/*
 * Shows the available sections in a dialog that closes in two steps. While `open` is true,
 * `OpenMenu` is mounted beside it and holds the focus and the listeners for presses outside. When
 * `open` turns false, `OpenMenu` goes away with its listeners, but the dialog stays as an inert,
 * fading element until the parent unmounts it. A choice, a dismissal and a press outside all run
 * the same `close`.
 */
import { Fragment, type KeyboardEvent, type RefObject, useEffect, useEffectEvent, useRef } from 'react';
import { isByPointer } from '../core/is-by-pointer';
import { isInPassing } from '../core/user-acts';
import { SIDEBAR_MENU_ITEMS, type SidebarMenuItem } from '../core/sections';
import { cn } from '../ui/cn';
import { moveInMenu } from '../ui/menu/context-menu-keys';
import { useCover } from '../ui/layers/covers';
import { Layer } from '../ui/layers/Layer';
import { TCIcon } from '../ui/look/TCIcon';
import { useReturningFocus } from '../ui/layers/use-focus-inside';
import { useModalDismiss } from '../ui/layers/use-modal-dismiss';
import { shieldFromSecondPress } from '../ui/second-press';
import styles from './SidebarSectionsMenu.module.css';

interface SidebarSectionsMenuProps {
  /** When false, the menu fades out. */
  open: boolean;
  triggerRef: RefObject<HTMLElement | null>;
  hasSection: (id: string) => boolean;
  onChoose: (id: SidebarMenuItem['id']) => void;
  onClose: () => void;
}

/** The menu with all sections of the app. A button of the navigation opens it. */
export function SidebarSectionsMenu({ open, triggerRef, hasSection, onChoose, onClose }: SidebarSectionsMenuProps) {
  const menu = useRef<HTMLDivElement>(null);
  const close = () => {
    // While the menu fades, presses already pass through it.
    shieldFromSecondPress();
    // Comes before `onClose`, because the menu then becomes inert, and an inert element cannot
    // keep the focus.
    triggerRef.current?.focus();
    onClose();
  };
  const items = SIDEBAR_MENU_ITEMS.filter(({ id }) => hasSection(id));

  const handleKeyDown = (event: KeyboardEvent<HTMLElement>) => {
    const buttons = [...event.currentTarget.querySelectorAll('button')];
    // This is -1 when no button of the menu has the focus.
    const focused = buttons.findIndex((button) => button === document.activeElement);
    const target = moveInMenu(movementOf(event), buttons.length, focused);
    // Null means that the key does not move through the menu, so the browser handles it as usual.
    if (target === null) return;
    event.preventDefault();
    buttons[target]?.focus();
  };

  return (
    <Layer>
      {open && <OpenMenu menu={menu} triggerRef={triggerRef} onClose={close} />}
      {/* oxlint-disable-next-line jsx-a11y/no-noninteractive-element-interactions */}
      <div
        ref={menu}
        role="dialog"
        aria-label="Меню"
        inert={!open}
        className={cn(styles.menu, !open && styles.closing)}
        onKeyDown={handleKeyDown}
      >
        {items.map(({ id, icon, label, group }, index) => (
          <Fragment key={id}>
            {index > 0 && items[index - 1]?.group !== group && <hr className={styles.divider} />}
            <button
              type="button"
              className={styles.item}
              onClick={() => {
                // Closing comes first because it focuses the trigger. In the opposite order, it
                // could take the focus away from what the choice has just opened.
                close();
                onChoose(id);
              }}
            >
              <TCIcon name={icon} size={21} />
              {label}
            </button>
          </Fragment>
        ))}
      </div>
    </Layer>
  );
}

/** Tab moves through the menu like the arrow keys. */
function movementOf({ key, shiftKey }: KeyboardEvent): string {
  // Other keys pass unchanged, and `moveInMenu` decides about them.
  if (key !== 'Tab') return key;
  return shiftKey ? 'ArrowUp' : 'ArrowDown';
}

interface OpenMenuProps {
  menu: RefObject<HTMLElement | null>;
  triggerRef: RefObject<HTMLElement | null>;
  onClose: () => void;
}

/** Effects for the time when the menu is open: the menu has the focus, and a press outside closes it. */
function OpenMenu({ menu, triggerRef, onClose }: OpenMenuProps) {
  useModalDismiss(menu, onClose);
  useCover(null, onClose);

  // An effect event sees the latest props, so the listeners below can be added once and still call
  // the current `onClose`.
  const closeByPress = useEffectEvent(({ target }: Event) => {
    // The trigger counts as part of the menu. Otherwise its `pointerdown` would set 'closing', and
    // the click that follows would find the menu not open and open it again.
    const isOwn = [menu, triggerRef].some(({ current }) => current?.contains(target as Node));
    if (!isOwn && !isInPassing(target as Element)) onClose();
  });
  useEffect(() => {
    const handlePress = (event: Event) => closeByPress(event);
    // Voice control only clicks. A finger that leaves the menu clicks beside it, too, and presses nothing.
    const handleClick = (event: MouseEvent) => {
      // Clicks by pointer are left out, since `pointerdown` has already dealt with that press.
      if (!isByPointer({ nativeEvent: event })) closeByPress(event);
    };
    // The capture phase lets these run before handlers deeper in the page, which could stop the
    // event. Removal needs the same `true`, or the listeners would stay.
    document.addEventListener('pointerdown', handlePress, true);
    document.addEventListener('click', handleClick, true);
    return () => {
      document.removeEventListener('pointerdown', handlePress, true);
      document.removeEventListener('click', handleClick, true);
    };
  }, []);

  useReturningFocus(menu);
  // `handleKeyDown` hears keys only from inside the menu, so the first section takes the focus at
  // once.
  useEffect(() => menu.current?.querySelector('button')?.focus(), [menu]);

  return null;
}
