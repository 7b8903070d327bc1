/** The simulated phone's answers to Capacitor's own plugins. */

import type { AppPlugin } from '@capacitor/app';
import type { BrowserPlugin } from '@capacitor/browser';
import type { CameraPlugin } from '@capacitor/camera';
import type { ClipboardPlugin } from '@capacitor/clipboard';
import type { SystemBars } from '@capacitor/core';
import type { GeolocationPlugin } from '@capacitor/geolocation';
import type { HapticsPlugin } from '@capacitor/haptics';
import type { KeyboardPlugin } from '@capacitor/keyboard';
import type { LocalNotificationsPlugin } from '@capacitor/local-notifications';
import type { NetworkPlugin } from '@capacitor/network';
import type { PreferencesPlugin } from '@capacitor/preferences';
import type { PushNotificationsPlugin } from '@capacitor/push-notifications';
import type { SharePlugin } from '@capacitor/share';
import type { PermissionState } from '../browser/permissions';
import { requestPermission, type Answers, type Emit } from './answers';
import type { Phone, PhoneNotification, PhonePush } from './phone';

/**
 * The answers read and change the one `phone` object, so a test sees the app's effects there and
 * can prepare what a later call returns. `simulateShell` finds an answer by the keys of the
 * returned object and the method name, so both must match what the page calls.
 */
export function createOfficialAnswers(phone: Phone, emit: Emit) {
  // The state "unavailable" becomes "denied" for these plugins; other states pass unchanged.
  const forNotifications = (state: PermissionState) => (state === 'unavailable' ? 'denied' : state);
  // The phone has a single location permission, so precise and coarse location share its state.
  // "unavailable" gives "denied" for both.
  const location = (state: PermissionState) => {
    const known = forNotifications(state);
    return { location: known, coarseLocation: known };
  };

  const app: Answers<AppPlugin, 'exitApp' | 'minimizeApp' | 'getInfo' | 'getLaunchUrl'> = {
    exitApp: () => {
      phone.hasExited = true;
    },
    // Returns the promise of the event, so the call is answered only once sending has ended. The
    // page's visibility does not change here, unlike with the shell's `pause`.
    minimizeApp: () => emit('App', 'appStateChange', { isActive: false }),
    getInfo: () => ({ name: 'Таво.Чат', id: 'chat', version: phone.appVersion, build: phone.appBuild }),
    getLaunchUrl: () => (phone.launchUrl ? { url: phone.launchUrl } : undefined),
  };
  const browser: Answers<BrowserPlugin, 'open' | 'close'> = {
    open: ({ url }) => {
      phone.inAppBrowserUrl = url;
    },
    close: () => {
      phone.inAppBrowserUrl = undefined;
    },
  };
  const camera: Answers<CameraPlugin, 'takePhoto'> = {
    takePhoto: () => ({ type: 0, saved: false, uri: `file://${phone.photo}`, metadata: { format: 'jpeg' } }),
  };
  const clipboard: Answers<ClipboardPlugin> = {
    read: () => ({ value: phone.clipboard, type: 'text/plain' }),
    write: ({ string = '' }) => {
      phone.clipboard = string;
    },
  };
  const geolocation: Answers<GeolocationPlugin, 'getCurrentPosition' | 'checkPermissions' | 'requestPermissions'> = {
    // Gives the position whatever the permission's state is. A test of a failing position replaces
    // this answer through the shell's `answer`.
    getCurrentPosition: () => ({
      timestamp: Date.now(),
      coords: {
        ...phone.position,
        altitude: null,
        altitudeAccuracy: null,
        speed: null,
        heading: null,
        magneticHeading: null,
        trueHeading: null,
        headingAccuracy: null,
        course: null,
      },
    }),
    checkPermissions: () => location(phone.permissions.location),
    requestPermissions: () => location(requestPermission(phone, 'location')),
  };
  const haptics: Answers<HapticsPlugin, 'impact' | 'notification'> = { impact: () => {}, notification: () => {} };
  const keyboard: Answers<KeyboardPlugin, 'show' | 'hide'> = {
    // Only records the state. The keyboard's events come from the shell's `showKeyboard` and
    // `hideKeyboard`.
    show: () => {
      phone.isKeyboardOpen = true;
    },
    hide: () => {
      phone.isKeyboardOpen = false;
    },
  };
  const localNotifications: Answers<
    LocalNotificationsPlugin,
    'schedule' | 'cancel' | 'getPending' | 'createChannel' | 'checkPermissions' | 'requestPermissions'
  > = {
    schedule: ({ notifications }) => {
      // An id that is already known is replaced, not doubled: with 1 and 2 on the phone,
      // scheduling 2 and 3 leaves 1, the new 2 and 3.
      const ids = new Set(notifications.map(({ id }) => id));
      const others = phone.notifications.filter(({ id }) => !ids.has(id));
      phone.notifications = [...others, ...(notifications as unknown as PhoneNotification[])];
      return { notifications };
    },
    cancel: ({ notifications }) => {
      const ids = new Set(notifications.map(({ id }) => id));
      phone.notifications = phone.notifications.filter(({ id }) => !ids.has(id));
    },
    // A notification counts as pending while it has a `schedule`; without one it counts as shown.
    // No timer here moves it from one to the other, so a test does that by changing
    // `phone.notifications`.
    getPending: () => ({
      notifications: phone.notifications
        .filter(({ schedule }) => schedule)
        .map(({ id, title, body, extra }) => ({ id, title, body, extra })),
    }),
    createChannel: () => {},
    checkPermissions: () => ({ display: forNotifications(phone.permissions.notifications) }),
    requestPermissions: () => ({ display: forNotifications(requestPermission(phone, 'notifications')) }),
  };
  const network: Answers<NetworkPlugin, 'getStatus'> = {
    // The same two connection types as in the event that `setConnected` sends, so asking and
    // listening agree.
    getStatus: () => ({ connected: phone.isConnected, connectionType: phone.isConnected ? 'wifi' : 'none' }),
  };
  const preferences: Answers<PreferencesPlugin, 'get' | 'set' | 'remove' | 'clear'> = {
    // A missing key gives null, not undefined, which is what the plugin's callers compare with.
    get: ({ key }) => ({ value: phone.preferences.get(key) ?? null }),
    // `void` drops the map that `set` returns. Otherwise it would become the answer sent to the
    // page.
    set: ({ key, value }) => void phone.preferences.set(key, value),
    remove: ({ key }) => void phone.preferences.delete(key),
    clear: () => phone.preferences.clear(),
  };
  const push: Answers<
    PushNotificationsPlugin,
    | 'register'
    | 'checkPermissions'
    | 'requestPermissions'
    | 'getDeliveredNotifications'
    | 'removeDeliveredNotifications'
  > = {
    register: () => {
      // The push service sends the token after the call has returned.
      setTimeout(() => void emit('PushNotifications', 'registration', { value: phone.pushToken }), 0);
    },
    checkPermissions: () => ({ receive: forNotifications(phone.permissions.notifications) }),
    requestPermissions: () => ({ receive: forNotifications(requestPermission(phone, 'notifications')) }),
    // Android lists all notifications of the app. It does not tell what else belongs to those that the app has shown.
    getDeliveredNotifications: () => {
      const shown = phone.notifications.filter(({ schedule }) => !schedule);
      // Pushes have text ids and the app's own notifications have numbers, so 7 becomes "7" to fit
      // into one list.
      const own = shown.map(({ id, title, body }) => ({ id: String(id), title, body, data: {} }));
      return { notifications: [...phone.deliveredPushes, ...own] };
    },
    removeDeliveredNotifications: ({ notifications }) => {
      // The ids are texts, as `getDeliveredNotifications` gave them. A set does not convert, so
      // the app's own numeric ids need `String` below: `has(7)` would miss "7".
      const ids = new Set(notifications.map(({ id }) => id));
      phone.deliveredPushes = phone.deliveredPushes.filter((delivered: PhonePush) => !ids.has(delivered.id));
      phone.notifications = phone.notifications.filter(({ id }) => !ids.has(String(id)));
    },
  };
  const share: Answers<SharePlugin, 'share'> = {
    share: (item) => {
      phone.shared.push(item);
      return {};
    },
  };
  const systemBars: Answers<typeof SystemBars, 'setStyle'> = {
    setStyle: ({ style }) => {
      phone.systemBarsStyle = style;
    },
  };

  return {
    App: app,
    Browser: browser,
    Camera: camera,
    Clipboard: clipboard,
    Geolocation: geolocation,
    Haptics: haptics,
    Keyboard: keyboard,
    LocalNotifications: localNotifications,
    Network: network,
    Preferences: preferences,
    PushNotifications: push,
    Share: share,
    SystemBars: systemBars,
  };
}
