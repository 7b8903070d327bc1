import type { ContextMenuScope } from '../../core/menu-labels';
import { useCustomization } from '../../core/stores/use-customization';

/** The items that the user has hidden for this kind of menu. */
export function useHiddenMenuLabels(scope: ContextMenuScope | undefined): readonly string[] {
  const { hiddenContextMenuItems } = useCustomization();
  return (scope && hiddenContextMenuItems[scope]) ?? [];
}
