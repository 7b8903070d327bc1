import type { Customization } from '../records/user';
import { normalizeCustomization, rememberedCustomization } from './customization';
import { useSettingsStore } from './settings-store';
import { getSignedInUserId } from './signed-in-user';

/** What the user wants to see. The app also starts before the settings arrive, and without a network. */
export function useCustomization(): Customization {
  const block = useSettingsStore(({ settings }) =>
    settings ? settings.extendedSettings?.customization : rememberedCustomization(getSignedInUserId() ?? ''),
  );
  return normalizeCustomization(block);
}
