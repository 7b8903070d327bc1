import type { ContextMenuScope } from '../../core/menu-labels';
import { useCustomization } from '../../core/stores/use-customization';

/** The actions that the user has taken out of this kind of menu. */
export function useHiddenMenuLabels(scope: ContextMenuScope | undefined): readonly string[] {
  const { hiddenContextMenuItems } = useCustomization();
  return (scope && hiddenContextMenuItems[scope]) ?? [];
}
