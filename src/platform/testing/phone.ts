/** The state of the simulated phone. Tests can read and change it. */

import type { NativeCallAction } from '../phone/call-service';
import type { NativeContact } from '../phone/contacts';
import type { PickedNativeFile } from '../phone/files';
import type { PermissionKind, PermissionState } from '../browser/permissions';
import type { NativeProxy } from '../phone/proxy';
import type { SpecialAccess } from '../phone/shell-plugins';
import type { SqlDatabase } from '../phone/sql-database';
import type { WidgetFeed } from '../phone/widgets';

export interface PhoneNotification {
  id: number;
  title: string;
  body: string;
  extra?: Record<string, unknown>;
  schedule?: { at: string };
}

export interface PhonePush {
  id: string;
  title?: string;
  body?: string;
  tag?: string;
  data: Record<string, unknown>;
}

export const createPhone = () => ({
  appVersion: '1.0.0',
  appBuild: '100',
  /** The link that started the app. */
  launchUrl: undefined as string | undefined,
  isConnected: true,
  clipboard: '',
  badge: 0,
  appIcon: '',
  isAwake: false,
  isScreenSecure: false,
  isImmersive: false,
  /** "DARK" means light icons on a dark background. */
  systemBarsStyle: '',
  isKeyboardOpen: false,
  hasExited: false,
  /** Addresses that were opened in other apps. */
  openedUrls: [] as string[],
  /** The address of the page over the app, while one is open. */
  inAppBrowserUrl: undefined as string | undefined,
  shared: [] as { title?: string; text?: string; url?: string; files?: string[] }[],

  preferences: new Map<string, string>(),
  secureStore: new Map<string, string>(),
  databases: new Map<string, SqlDatabase>(),
  /** By path, which begins with "/" and the name of the folder: "/CACHE/photo.jpg". */
  files: new Map<string, Buffer>(),

  permissions: {
    notifications: 'granted',
    microphone: 'granted',
    camera: 'granted',
    location: 'granted',
    files: 'granted',
    contacts: 'granted',
  } as Record<PermissionKind, PermissionState>,
  /** The user's answer when asked for a permission that is not decided yet. */
  permissionAnswer: 'granted' as PermissionState,
  grantedAccesses: new Set<SpecialAccess>([
    'full-screen-intent',
    'battery',
    'notification-policy',
    'emergency-channel',
  ]),

  pendingLink: undefined as string | undefined,
  pendingShare: undefined as unknown,
  pendingEmergencyAlert: undefined as unknown,
  pendingCallAction: undefined as NativeCallAction | undefined,

  pushToken: 'simulated-push-token',
  /** The ids of the accounts that receive pushes. */
  pushAccounts: [] as string[],
  pushKeepAlive: { configured: false, enabled: false },
  deliveredPushes: [] as PhonePush[],
  notifications: [] as PhoneNotification[],
  isSirenOn: false,
  widgets: undefined as WidgetFeed | undefined,

  position: { latitude: 55.7522, longitude: 37.6156, accuracy: 12 },
  liveLocations: new Set<string>(),
  contacts: [] as NativeContact[],
  /** The contacts that the user has shared with the app. */
  openedContacts: [] as NativeContact[],
  isPhoneBookConnected: false,
  hasBiometrics: false,
  isUserRecognised: true,
  proxy: undefined as NativeProxy | undefined,
  isProxyReachable: true,

  /** The files that the user chooses in the file picker. Null means that the user cancels. */
  filesToPick: [] as PickedNativeFile[] | null,
  /** The address of the photo that the camera takes. */
  photo: '/CACHE/photo.jpg',
  recording: { data: Buffer.from('sound').toString('base64'), mimeType: 'audio/aac', durationMs: 1500 },
  isSpeakerOn: false,
  mayUpdateItself: false,
});

export type Phone = ReturnType<typeof createPhone>;
