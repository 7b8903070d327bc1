import { normalizeCustomization } from '../../core/stores/customization';
import type { ContextMenuScope } from '../../core/menu-labels';
import { useSettingsStore } from '../../core/stores/settings-store';

/** The actions that the user has taken out of this kind of menu. */
export function useHiddenMenuLabels(scope: ContextMenuScope | undefined): readonly string[] {
  const customization = useSettingsStore((state) => state.settings?.extendedSettings?.customization);
  return (scope && normalizeCustomization(customization).hiddenContextMenuItems[scope]) ?? [];
}
