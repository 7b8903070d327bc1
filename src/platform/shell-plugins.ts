/**
 * The shell's own plugins, as the page calls them: the contract for whoever writes their native side.
 * Reached through `loadShellPlugins`.
 */

import { registerPlugin, type PluginListenerHandle } from '@capacitor/core';
import type { NativeCallAction } from './call-service';
import type { NativeContact } from './contacts';
import type { PickedNativeFile } from './files';
import type { LiveLocationService } from './geolocation';
import type { PermissionKind, PermissionState } from './permissions';
import type { NativeProxy, ProxyTest } from './proxy';
import type { PushRegistration } from './push';
import type { SqlStatement, SqlValue } from './sql-database';
import type { WidgetFeed } from './widgets';

export interface SecureStorePlugin {
  get(options: { key: string }): Promise<{ value: string | null }>;
  set(options: { key: string; value: string }): Promise<void>;
  remove(options: { key: string }): Promise<void>;
}
/** Texts in the phone's key store. */
export const SecureStore = registerPlugin<SecureStorePlugin>('SecureStore');

export interface SqlStorePlugin {
  /** A database that is still open from before a reload of the page is used again. */
  open(options: { name: string }): Promise<void>;
  query(options: { name: string } & SqlStatement): Promise<{ rows: Record<string, SqlValue>[] }>;
  /** Runs all statements or, when one fails, none. */
  execute(options: { name: string; statements: SqlStatement[] }): Promise<void>;
  close(options: { name: string }): Promise<void>;
}
export const SqlStore = registerPlugin<SqlStorePlugin>('SqlStore');

export interface AppPermissionsPlugin {
  check(options: { permission: PermissionKind }): Promise<{ state: PermissionState }>;
  request(options: { permission: PermissionKind }): Promise<{ state: PermissionState }>;
  openSettings(): Promise<void>;
}
export const AppPermissions = registerPlugin<AppPermissionsPlugin>('AppPermissions');

export type SpecialAccess = 'full-screen-intent' | 'battery' | 'notification-policy' | 'emergency-channel';

export interface AndroidAccessPlugin {
  checkPermission(options: { name: string }): Promise<{ granted: boolean }>;
  requestPermissions(options: { names: string[] }): Promise<{ granted: Record<string, boolean> }>;
  check(options: { access: SpecialAccess }): Promise<{ granted: boolean }>;
  /** Opens the system page where the user grants it; resolves when that page is open. */
  request(options: { access: SpecialAccess }): Promise<void>;
  openStorageFolder(): Promise<void>;
}
/** Android's permissions by their names, and the accesses that only a settings page grants. */
export const AndroidAccess = registerPlugin<AndroidAccessPlugin>('AndroidAccess');

export interface OutsideAppsPlugin {
  openUrl(options: { url: string }): Promise<void>;
  /** `opened` is false when no map application is installed. */
  openMap(options: { lat: number; lng: number; title: string }): Promise<{ opened: boolean }>;
}
/** Hands addresses to the phone's browser, dialler, mail and map applications. */
export const OutsideApps = registerPlugin<OutsideAppsPlugin>('OutsideApps');

export interface PendingItemsPlugin {
  takeLink(): Promise<{ url?: string }>;
  takeShare(): Promise<{ share?: unknown }>;
  takeEmergencyAlert(): Promise<{ alert?: unknown }>;
}
/** What reached the app while no page ran; each item is handed out once. */
export const PendingItems = registerPlugin<PendingItemsPlugin>('PendingItems');

export interface ScreenControlPlugin {
  keepAwake(options: { on: boolean }): Promise<void>;
  /** Hides the screen from recordings and from the list of recent apps, and takes no touches through overlays. */
  setSecure(options: { on: boolean }): Promise<void>;
  setImmersive(options: { on: boolean }): Promise<{ on: boolean }>;
  setAppIcon(options: { icon: string }): Promise<void>;
  setBadge(options: { count: number }): Promise<void>;
  /** What picture-in-picture would show; the shell reports its state with the window event "chat-native-pip". */
  configurePictureInPicture(options: { hasTarget: boolean; width: number; height: number }): Promise<void>;
}
export const ScreenControl = registerPlugin<ScreenControlPlugin>('ScreenControl');

export interface FilePickerPlugin {
  /**
   * Any number of files; an empty list of types admits every file. Fails with a message that contains "cancel" when
   * the user backs out, and with the code "PERMISSION_DENIED" without access to the files.
   */
  pick(options: { types: string[] }): Promise<{ files: PickedNativeFile[] }>;
}
export const FilePicker = registerPlugin<FilePickerPlugin>('FilePicker');

export interface TransfersPlugin {
  /** While it runs, the system lets uploads go on in the background. */
  startUploadService(): Promise<void>;
  stopUploadService(): Promise<void>;
  /** Resolves once the system has taken the download over. */
  saveToDownloads(options: {
    url: string;
    name: string;
    mime?: string;
    headers: Record<string, string>;
    folder: string;
  }): Promise<void>;
}
export const Transfers = registerPlugin<TransfersPlugin>('Transfers');

export interface PushServicePlugin {
  /** `registered` is false when the shell could not reach the service yet and will repeat it by itself. */
  configure(options: PushRegistration): Promise<{ registered: boolean } | undefined>;
  /** Without an account id: all accounts. */
  removeAccount(options: { accountId?: string }): Promise<void>;
  startKeepAlive(): Promise<void>;
  stopKeepAlive(): Promise<void>;
  getKeepAliveState(): Promise<{ configured: boolean; enabled: boolean }>;
  clearMessages(options: { owner: string; chatId: string; messageId: string }): Promise<void>;
}
/** Receives pushes for every account of this phone, also while no page runs. */
export const PushService = registerPlugin<PushServicePlugin>('PushService');

export interface EmergencyAlertsPlugin {
  acknowledgeShown(options: { id: string }): Promise<void>;
  startSiren(options: { alert: object }): Promise<void>;
  silenceSiren(options: { id: string }): Promise<void>;
  dismiss(options: { id: string }): Promise<void>;
}
export const EmergencyAlerts = registerPlugin<EmergencyAlertsPlugin>('EmergencyAlerts');

export interface LiveLocationPlugin {
  prepareAccess(): Promise<void>;
  start(options: LiveLocationService): Promise<void>;
  refresh(options: { ownerId: string; chatId: string; shareId: string }): Promise<{ registered: boolean }>;
  /** Without ids: every share. */
  stop(options: { chatId?: string; shareId?: string }): Promise<void>;
  resume(options: { ownerId: string }): Promise<void>;
}
/** Sends this phone's position while the app is in the background. */
export const LiveLocation = registerPlugin<LiveLocationPlugin>('LiveLocation');

export interface PhoneBookPlugin {
  restore(): Promise<{ contacts: NativeContact[]; connected: boolean }>;
  pick(): Promise<{ contacts?: NativeContact[]; cancelled?: boolean }>;
  /** Fails with the code "CONTACTS_PERMISSION_DENIED" when the user refuses. */
  connect(): Promise<{ contacts: NativeContact[] }>;
  clear(): Promise<void>;
}
export const PhoneBook = registerPlugin<PhoneBookPlugin>('PhoneBook');

export interface BiometricsPlugin {
  isAvailable(): Promise<{ available: boolean }>;
  authenticate(options: { reason: string }): Promise<{ recognised: boolean }>;
}
export const Biometrics = registerPlugin<BiometricsPlugin>('Biometrics');

export interface AppProxyPlugin {
  set(options: NativeProxy): Promise<{ applied: boolean }>;
  clear(): Promise<void>;
  test(options: ProxyTest): Promise<{ reachable: boolean }>;
}
/** Routes the app's own traffic. */
export const AppProxy = registerPlugin<AppProxyPlugin>('AppProxy');

export interface HomeWidgetsPlugin {
  update(options: WidgetFeed): Promise<void>;
}
export const HomeWidgets = registerPlugin<HomeWidgetsPlugin>('HomeWidgets');

export interface CallServicePlugin {
  checkPermissions(options: { video: boolean }): Promise<{ granted: boolean; mediaGranted: boolean }>;
  requestPermissions(options: { video: boolean }): Promise<{ granted: boolean; mediaGranted: boolean }>;
  start(options: { callId: string; title: string; isVideo: boolean }): Promise<{
    started: boolean;
    status?: { speaker: boolean };
  }>;
  stop(): Promise<void>;
  setScreenMode(options: { on: boolean }): Promise<void>;
  getAudioDevices(): Promise<{ supported: boolean; devices: { id: string; label: string; active: boolean }[] }>;
  setSpeaker(options: { on: boolean }): Promise<{ applied: boolean; speaker: boolean }>;
  setAudioDevice(options: { id: string }): Promise<{ applied: boolean; speaker: boolean }>;
  dismissIncoming(options: { callId: string }): Promise<void>;
  getPendingAction(): Promise<Partial<NativeCallAction>>;
  acknowledgeAction(options: { actionId: string }): Promise<void>;
  addListener(event: 'action', listener: (action: NativeCallAction) => void): Promise<PluginListenerHandle>;
}
export const CallService = registerPlugin<CallServicePlugin>('CallService');

export interface VoiceRecorderPlugin {
  canRecord(): Promise<{ value: boolean }>;
  checkPermission(): Promise<{ granted: boolean }>;
  requestPermission(): Promise<{ granted: boolean }>;
  start(): Promise<{ started: boolean }>;
  /** `data` is base64 text. */
  stop(): Promise<{ data?: string; mimeType?: string; durationMs?: number }>;
}
export const VoiceRecorder = registerPlugin<VoiceRecorderPlugin>('VoiceRecorder');

export interface AppUpdatePlugin {
  isAllowed(): Promise<{ allowed: boolean }>;
  canInstall(): Promise<{ granted: boolean }>;
  openInstallSettings(): Promise<void>;
  /** Follows no redirect to another host. */
  download(options: { url: string }): Promise<{ path: string }>;
  /** Whether the package carries the name and the signature of the installed app. */
  verify(options: { path: string }): Promise<{ genuine: boolean }>;
  install(options: { path: string }): Promise<void>;
  addListener(
    event: 'progress',
    listener: (progress: { downloaded: number; total: number }) => void,
  ): Promise<PluginListenerHandle>;
}
/** Installs a newer package of the app without a store. */
export const AppUpdate = registerPlugin<AppUpdatePlugin>('AppUpdate');
