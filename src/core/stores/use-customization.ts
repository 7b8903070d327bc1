import type { Customization } from '../records/user';
import { normalizeCustomization, rememberedCustomization } from './customization';
import { useSettingsStore } from './settings-store';
import { getSignedInUserId } from './signed-in-user';

/** The user's customization. It is also available before the settings are loaded and without a network. */
export function useCustomization(): Customization {
  const block = useSettingsStore(({ settings }) =>
    settings ? settings.extendedSettings?.customization : rememberedCustomization(getSignedInUserId() ?? ''),
  );
  return normalizeCustomization(block);
}
