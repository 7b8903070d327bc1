/**
 * The interfaces of the shell's own plugins, which the native code must implement. Pages load them with
 * `loadShellPlugins`.
 */

import { registerPlugin, type PluginListenerHandle } from '@capacitor/core';
import type { NativeCallAction } from './call-service';
import type { NativeContact } from './contacts';
import type { PickedNativeFile } from './files';
import type { LiveLocationService } from '../browser/geolocation';
import type { PermissionKind, PermissionState } from '../browser/permissions';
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
  /** A database that was open before a reload of the page is reused. */
  open(options: { name: string }): Promise<void>;
  query(options: { name: string } & SqlStatement): Promise<{ rows: Record<string, SqlValue>[] }>;
  /** Runs all statements. If one fails, none takes effect. */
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
  /** Opens the system page where the user can allow the access. Resolves when that page is open. */
  request(options: { access: SpecialAccess }): Promise<void>;
  openStorageFolder(): Promise<void>;
}
/** Android's permissions by name, and the accesses that only a settings page can grant. */
export const AndroidAccess = registerPlugin<AndroidAccessPlugin>('AndroidAccess');

export interface OutsideAppsPlugin {
  openUrl(options: { url: string }): Promise<void>;
  /** `opened` is false if no map app is installed. */
  openMap(options: { lat: number; lng: number; title: string }): Promise<{ opened: boolean }>;
}
/** Opens addresses in the phone's browser, phone, mail and map apps. */
export const OutsideApps = registerPlugin<OutsideAppsPlugin>('OutsideApps');

export interface PendingItemsPlugin {
  takeLink(): Promise<{ url?: string }>;
  takeShare(): Promise<{ share?: unknown }>;
  takeEmergencyAlert(): Promise<{ alert?: unknown }>;
}
/** Items that reached the app while no page was open. Each item is returned once. */
export const PendingItems = registerPlugin<PendingItemsPlugin>('PendingItems');

export interface ScreenControlPlugin {
  keepAwake(options: { on: boolean }): Promise<void>;
  /** Hides the screen from recordings and from the list of recent apps, and ignores touches through overlays. */
  setSecure(options: { on: boolean }): Promise<void>;
  setImmersive(options: { on: boolean }): Promise<{ on: boolean }>;
  setAppIcon(options: { icon: string }): Promise<void>;
  setBadge(options: { count: number }): Promise<void>;
  /** Describes the video for picture-in-picture. The shell reports changes with the window event "chat-native-pip". */
  configurePictureInPicture(options: { hasTarget: boolean; width: number; height: number }): Promise<void>;
}
export const ScreenControl = registerPlugin<ScreenControlPlugin>('ScreenControl');

export interface FilePickerPlugin {
  /**
   * The user can choose any number of files. An empty list of types allows every file. Fails with a message that
   * contains "cancel" if the user cancels, and with the code "PERMISSION_DENIED" without access to the files.
   */
  pick(options: { types: string[] }): Promise<{ files: PickedNativeFile[] }>;
}
export const FilePicker = registerPlugin<FilePickerPlugin>('FilePicker');

export interface TransfersPlugin {
  /** While this service runs, the system lets uploads continue in the background. */
  startUploadService(): Promise<void>;
  stopUploadService(): Promise<void>;
  /** Resolves when the system has accepted the download. */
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
  /** `registered` is false if the shell could not reach the service. It then tries again by itself. */
  configure(options: PushRegistration): Promise<{ registered: boolean } | undefined>;
  /** Without an account id, removes all accounts. */
  removeAccount(options: { accountId?: string }): Promise<void>;
  startKeepAlive(): Promise<void>;
  stopKeepAlive(): Promise<void>;
  getKeepAliveState(): Promise<{ configured: boolean; enabled: boolean }>;
  clearMessages(options: { owner: string; chatId: string; messageId: string }): Promise<void>;
}
/** Receives pushes for every account on this phone, even while no page is open. */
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
  /** Without ids, stops every share. */
  stop(options: { chatId?: string; shareId?: string }): Promise<void>;
  resume(options: { ownerId: string }): Promise<void>;
}
/** Sends this phone's position while the app is in the background. */
export const LiveLocation = registerPlugin<LiveLocationPlugin>('LiveLocation');

export interface PhoneBookPlugin {
  restore(): Promise<{ contacts: NativeContact[]; connected: boolean }>;
  pick(): Promise<{ contacts?: NativeContact[]; cancelled?: boolean }>;
  /** Fails with the code "CONTACTS_PERMISSION_DENIED" if the user refuses. */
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
/** Sets the proxy for the app's own traffic. */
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
  /** Follows no redirects to other hosts. */
  download(options: { url: string }): Promise<{ path: string }>;
  /** Whether the package has the name and the signature of the installed app. */
  verify(options: { path: string }): Promise<{ genuine: boolean }>;
  install(options: { path: string }): Promise<void>;
  addListener(
    event: 'progress',
    listener: (progress: { downloaded: number; total: number }) => void,
  ): Promise<PluginListenerHandle>;
}
/** Installs a newer package of the app without a store. */
export const AppUpdate = registerPlugin<AppUpdatePlugin>('AppUpdate');
