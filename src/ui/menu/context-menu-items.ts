import type { IconName } from '../look/TCIcon';

export interface ContextMenuItem {
  /** The text, by which the user's customization also hides the item. */
  label?: string;
  icon?: IconName;
  /** Read out, not drawn. */
  description?: string;
  onClick?: () => void;
  /** Destroys something; such items stand last. */
  danger?: boolean;
  disabled?: boolean;
  /** A line between items; nothing else of the entry counts. */
  divider?: boolean;
  submenu?: ContextMenuItem[];
  section?: string;
  /** Rarely needed: moves into the submenu "Ещё действия". */
  advanced?: boolean;
}

/** An item that does something at a press, so that it can stand on a button as well. */
export type MenuAction = ContextMenuItem & Required<Pick<ContextMenuItem, 'label' | 'icon' | 'onClick'>>;

/** The items of one level as the menu shows them. */
export function arrangeContextMenuItems(
  items: readonly ContextMenuItem[],
  hiddenLabels: readonly string[],
): ContextMenuItem[] {
  const shown = tidyMenuDividers(items.filter((item) => !item.label || !hiddenLabels.includes(item.label)));
  const advanced = shown.filter((item) => item.advanced && !item.divider);
  if (advanced.length === 0) return insertDangerDivider(shown);

  const regular = tidyMenuDividers(shown.filter((item) => item.divider || !item.advanced));
  const fold: ContextMenuItem = {
    icon: 'more',
    label: 'Ещё действия',
    description: `Дополнительные команды: ${advanced.length}`,
    submenu: advanced.map((item) => ({ ...item, advanced: false })),
  };
  const place = placeBeforeDanger(regular);
  return insertDangerDivider(tidyMenuDividers([...regular.slice(0, place), fold, ...regular.slice(place)]));
}

/** Drops dividers that would stand first, last or next to another one. */
function tidyMenuDividers(items: readonly ContextMenuItem[]): ContextMenuItem[] {
  const kept: ContextMenuItem[] = [];
  for (const item of items) {
    if (item.divider && (kept.length === 0 || kept.at(-1)?.divider)) continue;
    kept.push(item);
  }
  if (kept.at(-1)?.divider) kept.pop();
  return kept;
}

/** Sets the items that destroy something apart from the rest. */
function insertDangerDivider(items: readonly ContextMenuItem[]): ContextMenuItem[] {
  const first = findDanger(items);
  if (first <= 0 || items[first - 1]?.divider) return [...items];
  return [...items.slice(0, first), { divider: true }, ...items.slice(first)];
}

/** In front of the first dangerous item and of the dividers right before it, else at the end. */
function placeBeforeDanger(items: readonly ContextMenuItem[]): number {
  let place = findDanger(items);
  if (place < 0) return items.length;
  while (place > 0 && items[place - 1]?.divider) place -= 1;
  return place;
}

const findDanger = (items: readonly ContextMenuItem[]): number =>
  items.findIndex((item) => item.danger === true && !item.divider);
