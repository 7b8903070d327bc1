/** The simulated phone's answers to the shell's own plugins. */

import type { PermissionKind } from '../browser/permissions';
import type * as Shell from '../phone/shell-plugins';
import { requestPermission, ShellError, type Answers, type Emit } from './answers';
import { openMemorySqlDatabase } from './memory-sql-database';
import type { Phone } from './phone';

export function createOwnAnswers(phone: Phone, emit: Emit) {
  const secureStore: Answers<Shell.SecureStorePlugin> = {
    get: ({ key }) => ({ value: phone.secureStore.get(key) ?? null }),
    set: ({ key, value }) => void phone.secureStore.set(key, value),
    remove: ({ key }) => void phone.secureStore.delete(key),
  };
  const openedDatabase = (name: string) => {
    const database = phone.databases.get(name);
    // The page must open a database before using it. This error reaches the page as a rejected
    // call with the same message.
    if (!database) throw new ShellError(`Database ${name} is not open`);
    return database;
  };
  const sqlStore: Answers<Shell.SqlStorePlugin> = {
    open: async ({ name }) => {
      // Keeps a database that is already there, so opening it again after a reload finds the rows
      // written before.
      if (!phone.databases.has(name)) phone.databases.set(name, await openMemorySqlDatabase());
    },
    query: async ({ name, sql, values }) => ({ rows: await openedDatabase(name).query(sql, values) }),
    // The statements form one transaction: if one fails, none of them stays.
    execute: ({ name, statements }) => openedDatabase(name).transaction(statements),
    // The written data stays on the phone.
    close: () => {},
  };
  const appPermissions: Answers<Shell.AppPermissionsPlugin> = {
    // Passes the state on as it is, including "unavailable", which the answers for Capacitor's own
    // plugins turn into "denied".
    check: ({ permission }) => ({ state: phone.permissions[permission] }),
    request: ({ permission }) => ({ state: requestPermission(phone, permission) }),
    openSettings: () => {},
  };
  const androidAccess: Answers<Shell.AndroidAccessPlugin> = {
    checkPermission: ({ name }) => ({ granted: phone.permissions[permissionOf(name)] === 'granted' }),
    // Answers under the Android names that were passed in. Names of the same kind, such as fine
    // and coarse location, share one permission of the phone.
    requestPermissions: ({ names }) => ({
      granted: Object.fromEntries(
        names.map((name) => [name, requestPermission(phone, permissionOf(name)) === 'granted']),
      ),
    }),
    check: ({ access }) => ({ granted: phone.grantedAccesses.has(access) }),
    // Grants at once, without a question to the user. A test that needs a missing access first
    // deletes it from `phone.grantedAccesses`.
    request: ({ access }) => void phone.grantedAccesses.add(access),
    openStorageFolder: () => {},
  };
  const outsideApps: Answers<Shell.OutsideAppsPlugin> = {
    openUrl: ({ url }) => void phone.openedUrls.push(url),
    // Maps land in the same list as other addresses: latitude 55.75 and longitude 37.61 are
    // recorded as "geo:55.75,37.61".
    openMap: ({ lat, lng }) => {
      phone.openedUrls.push(`geo:${lat},${lng}`);
      return { opened: true };
    },
  };
  const pendingItems: Answers<Shell.PendingItemsPlugin> = {
    // Taking empties the place, so a link is handled once: a second call, even after a reload,
    // gives undefined. The value must be read before it is cleared. Shares and emergency alerts
    // work alike.
    takeLink: () => {
      const url = phone.pendingLink;
      phone.pendingLink = undefined;
      return { url };
    },
    takeShare: () => {
      const share = phone.pendingShare;
      phone.pendingShare = undefined;
      return { share };
    },
    takeEmergencyAlert: () => {
      const alert = phone.pendingEmergencyAlert;
      phone.pendingEmergencyAlert = undefined;
      return { alert };
    },
  };
  const screenControl: Answers<Shell.ScreenControlPlugin> = {
    keepAwake: ({ on }) => {
      phone.isAwake = on;
    },
    setSecure: ({ on }) => {
      phone.isScreenSecure = on;
    },
    setImmersive: ({ on }) => {
      phone.isImmersive = on;
      return { on };
    },
    setAppIcon: ({ icon }) => {
      phone.appIcon = icon;
    },
    setBadge: ({ count }) => {
      phone.badge = count;
    },
    configurePictureInPicture: () => {},
  };
  const pushService: Answers<Shell.PushServicePlugin> = {
    configure: ({ accounts }) => {
      // Replaces the whole list, so an account left out of `accounts` no longer receives pushes.
      phone.pushAccounts = accounts.map(({ accountId }) => accountId);
      return { registered: true };
    },
    removeAccount: ({ accountId }) => {
      // Without an account id, all accounts are removed.
      phone.pushAccounts = accountId ? phone.pushAccounts.filter((id) => id !== accountId) : [];
    },
    startKeepAlive: () => {
      phone.pushKeepAlive = { configured: true, enabled: true };
    },
    stopKeepAlive: () => {
      // `configured` stays true, which tells a service that was switched off from one that was
      // never set up.
      phone.pushKeepAlive = { configured: true, enabled: false };
    },
    getKeepAliveState: () => phone.pushKeepAlive,
    clearMessages: ({ chatId }) => {
      phone.deliveredPushes = phone.deliveredPushes.filter(({ data }) => data.chatId !== chatId);
    },
  };
  const emergencyAlerts: Answers<Shell.EmergencyAlertsPlugin> = {
    acknowledgeShown: () => {},
    startSiren: () => {
      phone.isSirenOn = true;
    },
    silenceSiren: () => {
      phone.isSirenOn = false;
    },
    dismiss: () => {
      phone.isSirenOn = false;
    },
  };
  const liveLocation: Answers<Shell.LiveLocationPlugin> = {
    prepareAccess: () => {},
    // `refresh` and `stop` must build the same key from both ids: chat 5 and share 9 give "5:9".
    start: ({ chatId, shareId }) => void phone.liveLocations.add(`${chatId}:${shareId}`),
    // A test can end a share from outside by deleting its key; the next refresh then reports that
    // it is not registered.
    refresh: ({ chatId, shareId }) => ({ registered: phone.liveLocations.has(`${chatId}:${shareId}`) }),
    stop: ({ chatId, shareId }) => {
      if (shareId) phone.liveLocations.delete(`${chatId}:${shareId}`);
      else phone.liveLocations.clear();
    },
    resume: () => {},
  };
  const phoneBook: Answers<Shell.PhoneBookPlugin> = {
    restore: () => ({ contacts: phone.openedContacts, connected: phone.isPhoneBookConnected }),
    pick: () => {
      // Stands for a user who picks the first contact. It replaces what was opened before, and an
      // empty phone book gives an empty list.
      phone.openedContacts = phone.contacts.slice(0, 1);
      return { contacts: phone.openedContacts };
    },
    connect: () => {
      // Asks before changing anything, so a refusal leaves the connection and the opened contacts
      // as they were. The code travels to the page with the error.
      if (requestPermission(phone, 'contacts') !== 'granted')
        throw new ShellError('Denied', 'CONTACTS_PERMISSION_DENIED');
      phone.isPhoneBookConnected = true;
      // This is the same array, not a copy, so a contact that a test pushes to `phone.contacts`
      // later also appears in `restore`.
      phone.openedContacts = phone.contacts;
      return { contacts: phone.contacts };
    },
    clear: () => {
      phone.isPhoneBookConnected = false;
      // Needs a new array. Emptying the old one in place could delete the user's own contacts,
      // because after `connect` both are the same array.
      phone.openedContacts = [];
    },
  };
  const biometrics: Answers<Shell.BiometricsPlugin> = {
    isAvailable: () => ({ available: phone.hasBiometrics }),
    authenticate: () => ({ recognised: phone.isUserRecognised }),
  };
  const appProxy: Answers<Shell.AppProxyPlugin> = {
    set: (proxy) => {
      phone.proxy = proxy;
      return { applied: true };
    },
    clear: () => {
      phone.proxy = undefined;
    },
    test: () => ({ reachable: phone.isProxyReachable }),
  };
  const homeWidgets: Answers<Shell.HomeWidgetsPlugin> = {
    update: (feed) => {
      phone.widgets = feed;
    },
  };
  const callPermissions = ({ video }: { video: boolean }, ask: boolean) => {
    // `ask` decides whether the user is asked or the present state is only read.
    const state = (kind: PermissionKind) => (ask ? requestPermission(phone, kind) : phone.permissions[kind]);
    // The camera counts only for video calls. With the microphone granted and the camera denied, a
    // voice call is allowed and a video call is not. If the microphone is refused, the camera is
    // not asked for.
    const mediaGranted = state('microphone') === 'granted' && (!video || state('camera') === 'granted');
    return { granted: mediaGranted, mediaGranted };
  };
  const callService: Answers<Shell.CallServicePlugin> = {
    checkPermissions: (options) => callPermissions(options, false),
    requestPermissions: (options) => callPermissions(options, true),
    start: () => ({ started: true, status: { speaker: phone.isSpeakerOn } }),
    stop: () => {},
    setScreenMode: () => {},
    // Both entries derive from `isSpeakerOn`, so exactly one device is active.
    getAudioDevices: () => ({
      supported: true,
      devices: [
        { id: 'earpiece', label: 'Телефон', active: !phone.isSpeakerOn },
        { id: 'speaker', label: 'Динамик', active: phone.isSpeakerOn },
      ],
    }),
    setSpeaker: ({ on }) => {
      phone.isSpeakerOn = on;
      return { applied: true, speaker: on };
    },
    setAudioDevice: ({ id }) => {
      // An id other than "speaker" switches to the earpiece.
      phone.isSpeakerOn = id === 'speaker';
      return { applied: true, speaker: phone.isSpeakerOn };
    },
    dismissIncoming: () => {},
    // Reading does not remove the action, unlike `takeLink`. It stays until the page acknowledges
    // it, so it survives a reload.
    getPendingAction: () => phone.pendingCallAction ?? {},
    acknowledgeAction: ({ actionId }) => {
      // Compares the ids so that a late acknowledgement of an earlier action does not drop a newer
      // one.
      if (phone.pendingCallAction?.actionId === actionId) phone.pendingCallAction = undefined;
    },
  };
  const voiceRecorder: Answers<Shell.VoiceRecorderPlugin> = {
    // Tells whether there is a microphone at all: "denied" still gives true, only "unavailable"
    // gives false.
    canRecord: () => ({ value: phone.permissions.microphone !== 'unavailable' }),
    checkPermission: () => ({ granted: phone.permissions.microphone === 'granted' }),
    requestPermission: () => ({ granted: requestPermission(phone, 'microphone') === 'granted' }),
    start: () => ({ started: true }),
    stop: () => phone.recording,
  };
  const appUpdate: Answers<Shell.AppUpdatePlugin> = {
    isAllowed: () => ({ allowed: phone.mayUpdateItself }),
    canInstall: () => ({ granted: true }),
    openInstallSettings: () => {},
    download: async () => {
      // Waits for the event, so a listening page hears of the full progress before the download
      // resolves.
      await emit('AppUpdate', 'progress', { downloaded: 1024, total: 1024 });
      return { path: '/CACHE/update.apk' };
    },
    verify: () => ({ genuine: true }),
    install: () => {},
  };

  return {
    SecureStore: secureStore,
    SqlStore: sqlStore,
    AppPermissions: appPermissions,
    AndroidAccess: androidAccess,
    OutsideApps: outsideApps,
    PendingItems: pendingItems,
    ScreenControl: screenControl,
    PushService: pushService,
    EmergencyAlerts: emergencyAlerts,
    LiveLocation: liveLocation,
    PhoneBook: phoneBook,
    Biometrics: biometrics,
    AppProxy: appProxy,
    HomeWidgets: homeWidgets,
    CallService: callService,
    VoiceRecorder: voiceRecorder,
    AppUpdate: appUpdate,
  };
}

/** Converts the name of an Android permission to the app's name. */
function permissionOf(androidName: string): PermissionKind {
  if (androidName.includes('CAMERA')) return 'camera';
  if (androidName.includes('RECORD_AUDIO')) return 'microphone';
  if (androidName.includes('LOCATION')) return 'location';
  if (androidName.includes('CONTACTS')) return 'contacts';
  // The rest counts as files, such as READ_EXTERNAL_STORAGE, but so does a name that nothing above
  // recognises. A new kind needs its own line before this one.
  return androidName.includes('NOTIFICATIONS') ? 'notifications' : 'files';
}
