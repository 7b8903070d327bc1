import { useEffect, useState } from 'react';
import { useSettingsActions } from '../../core/api/use-settings-actions';
import { onReturn } from '../../core/on-return';
import { isAndroidApp, isInstalledApp, isIosDevice, isNativeApp } from '../../platform/app-kind';
import {
  ensureBackgroundDelivery,
  getNotificationPermission,
  type NotificationPermissionState,
  requestNotificationPermission,
} from '../delivery/notification-permission';
import { ensureWebPushToken } from '../delivery/web-push';
import { useBackgroundSwitch } from './use-background-switch';

const SET_UP_FAILURE = 'Не удалось настроить push в браузере';

/** iPhones deliver pushes only to apps on the home screen. */
const needsHomeScreen = () => !isNativeApp() && isIosDevice() && !isInstalledApp();

/** The switches that need more than a saved setting: the permission, and a registration for pushes. */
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
    // The user may have changed the permission in the settings of the browser or the phone.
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

  /** Asks for the permission and registers for pushes. Returns false when this fails. */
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
      return false; // The switch stays off, and the user can try again.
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
