import type { ContextMenuScope } from '../core/menu-labels';
import type { Customization } from '../core/records/user';

/** Changes the latest customization, which another device may have changed since this page has read it. */
export type CustomizationChange = (latest: Customization) => Customization;

/** Shows or hides items of one kind of menu. Other menus may have items with the same name. */
export function switchMenuItems(
  block: Customization,
  scope: ContextMenuScope,
  labels: readonly string[],
  isOn: boolean,
): Customization {
  const before = block.hiddenContextMenuItems[scope] ?? [];
  const hidden = isOn ? before.filter((label) => !labels.includes(label)) : [...new Set([...before, ...labels])];
  return { ...block, hiddenContextMenuItems: { ...block.hiddenContextMenuItems, [scope]: hidden } };
}
