import { useEffect, useState } from 'react';
import { useSettingsActions } from '../core/api/use-settings-actions';
import { onReturn } from '../core/on-return';
import { isAndroidApp, isInstalledApp, isIosDevice, isNativeApp } from '../platform/app-kind';
import {
  ensureBackgroundDelivery,
  getNotificationPermission,
  type NotificationPermissionState,
  requestNotificationPermission,
} from './notification-permission';
import { useBackgroundSwitch } from './use-background-switch';
import { ensureWebPushToken } from './web-push';

const SET_UP_FAILURE = 'Не удалось настроить push в браузере';

/** On iPhones only an app on the home screen gets pushes. */
const needsHomeScreen = () => !isNativeApp() && isIosDevice() && !isInstalledApp();

/** The switches that need more than a saved setting: the permission first, then the way for the pushes. */
export function useNotificationSwitches() {
  const { updateExtended } = useSettingsActions();
  const [permission, setPermission] = useState<NotificationPermissionState | null>(null);
  const [isBlockedShown, setIsBlockedShown] = useState(false);
  const [notice, setNotice] = useState('');
  const background = useBackgroundSwitch();
  const [isHomeScreenNeeded] = useState(needsHomeScreen);

  useEffect(() => {
    let isOver = false;
    const read = async () => {
      const state = await getNotificationPermission().catch(() => 'denied' as const);
      if (!isOver) setPermission(state);
    };
    void read();
    // The user may have changed it in the settings of the browser or the phone.
    const stop = onReturn(() => void read());
    return () => {
      isOver = true;
      stop();
    };
  }, []);

  const ensurePermission = async (): Promise<boolean> => {
    const known = await getNotificationPermission();
    const state = known === 'granted' ? known : await requestNotificationPermission();
    setPermission(state);
    if (state === 'denied') setIsBlockedShown(true);
    return state === 'granted';
  };

  /** Prepares this device; false when the user or the browser does not let it. */
  const ensurePush = async (): Promise<boolean> => {
    setNotice('');
    if (isHomeScreenNeeded) return false;
    try {
      if (!(await ensurePermission())) return false;
      await ensureBackgroundDelivery();
      if (isNativeApp()) return true;
      const result = await ensureWebPushToken();
      if (!result.ok) setNotice(result.reason || SET_UP_FAILURE);
      return result.ok;
    } catch {
      return false; // The switch stays where it was, and can be pressed again.
    }
  };

  const toggleDesktopNotifications = async (isOn: boolean) => {
    setNotice('');
    if (!isOn || (await ensurePush())) updateExtended('desktopNotifications', isOn);
  };

  const toggleBrowser = async (isOn: boolean) => {
    setNotice('');
    if (isOn && !isNativeApp() && !(await ensurePush())) return;
    updateExtended('browserNotifications', isOn);
    if (isOn) updateExtended('desktopNotifications', true);
  };

  const togglePhoneApp = async (isOn: boolean) => {
    if (isOn && isNativeApp()) {
      if (!(await ensurePermission().catch(() => false))) return;
      if (isAndroidApp()) await background.toggle(true);
    }
    updateExtended('mobileNotifications', isOn);
    if (isOn) updateExtended('desktopNotifications', true);
  };

  return {
    permission,
    notice,
    isHomeScreenNeeded,
    isBlockedShown,
    closeBlocked: () => setIsBlockedShown(false),
    background,
    toggleDesktopNotifications,
    toggleBrowser,
    togglePhoneApp,
  };
}
