import { useEffect, useRef, useState } from 'react';
import type { SettingsActions } from '../../core/api/use-settings-actions';
import { readLocalValue, storeLocalValue } from '../../platform/browser/local-storage';
import { setNativeAppIcon } from '../../platform/browser/screen-mode';
import { type AppIcon, findAppIcon } from './chat-options';

const APP_ICON_KEY = 'chat:app-icon';

/** The app's icon on the home screen. Without a saved setting it is the icon that this device remembers. */
export function useAppIcon({
  settings,
  updateSetting,
  updateExtended,
}: SettingsActions): [AppIcon, (icon: AppIcon) => void] {
  const [remembered, setRemembered] = useState(() => findAppIcon(readLocalValue(APP_ICON_KEY)) ?? 'standard');
  const saved = findAppIcon(settings?.extendedSettings?.appIcon);
  const icon = saved ?? remembered;
  const isUnsaved = settings !== null && !saved && remembered !== 'standard';

  useEffect(() => {
    if (saved) storeLocalValue(APP_ICON_KEY, saved);
  }, [saved]);

  // A refused change is undone, which must not lead to the next attempt.
  const isSent = useRef(false);
  useEffect(() => {
    if (!isUnsaved || isSent.current) return;
    isSent.current = true;
    // Another device may have chosen an icon since this page has read the settings.
    updateSetting(({ extendedSettings }) => ({
      extendedSettings: { appIcon: findAppIcon(extendedSettings?.appIcon) ?? remembered },
    }));
  }, [isUnsaved, remembered, updateSetting]);

  useEffect(() => {
    setNativeAppIcon(icon).catch(() => {
      // The home screen keeps its icon. The choice still applies on other devices.
    });
  }, [icon]);

  const choose = (chosen: AppIcon) => {
    setRemembered(chosen);
    storeLocalValue(APP_ICON_KEY, chosen);
    updateExtended('appIcon', chosen);
  };
  return [icon, choose];
}
