import type { IconName } from '../look/TCIcon';

export interface ContextMenuItem {
  /** The text of the item. The user's customization also hides the item by this text. */
  label?: string;
  icon?: IconName;
  /** For screen readers only. */
  description?: string;
  onClick?: () => void;
  /** Whether the item deletes something. Such items are at the end. */
  danger?: boolean;
  disabled?: boolean;
  /** A line between items. All other fields are ignored. */
  divider?: boolean;
  submenu?: ContextMenuItem[];
  section?: string;
  /** For rarely needed items. They move into the submenu "Ещё действия". */
  advanced?: boolean;
}

/** An item with an action, so that a button can show it too. */
export type MenuAction = ContextMenuItem & Required<Pick<ContextMenuItem, 'label' | 'icon' | 'onClick'>>;

/** The visible items of one level, in their order. */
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

/** Removes dividers at the start, at the end and next to another one. */
function tidyMenuDividers(items: readonly ContextMenuItem[]): ContextMenuItem[] {
  const kept: ContextMenuItem[] = [];
  for (const item of items) {
    if (item.divider && (kept.length === 0 || kept.at(-1)?.divider)) continue;
    kept.push(item);
  }
  if (kept.at(-1)?.divider) kept.pop();
  return kept;
}

/** Separates the items that delete something from the others. */
function insertDangerDivider(items: readonly ContextMenuItem[]): ContextMenuItem[] {
  const first = findDanger(items);
  if (first <= 0 || items[first - 1]?.divider) return [...items];
  return [...items.slice(0, first), { divider: true }, ...items.slice(first)];
}

/** The place before the first dangerous item and its dividers, or at the end. */
function placeBeforeDanger(items: readonly ContextMenuItem[]): number {
  let place = findDanger(items);
  if (place < 0) return items.length;
  while (place > 0 && items[place - 1]?.divider) place -= 1;
  return place;
}

const findDanger = (items: readonly ContextMenuItem[]): number =>
  items.findIndex((item) => item.danger === true && !item.divider);
