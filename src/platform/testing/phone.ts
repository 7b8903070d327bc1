/** What the simulated phone holds: a test reads and changes it freely. */

import type { NativeCallAction } from '../call-service';
import type { NativeContact } from '../contacts';
import type { PickedNativeFile } from '../files';
import type { PermissionKind, PermissionState } from '../permissions';
import type { NativeProxy } from '../proxy';
import type { SpecialAccess } from '../shell-plugins';
import type { SqlDatabase } from '../sql-database';
import type { WidgetFeed } from '../widgets';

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
  /** "DARK" for light signs on dark ground. */
  systemBarsStyle: '',
  isKeyboardOpen: false,
  hasExited: false,
  /** Addresses that were handed to other applications. */
  openedUrls: [] as string[],
  /** The page over the app, while one is open. */
  inAppBrowserUrl: undefined as string | undefined,
  shared: [] as { title?: string; text?: string; url?: string; files?: string[] }[],

  preferences: new Map<string, string>(),
  secureStore: new Map<string, string>(),
  databases: new Map<string, SqlDatabase>(),
  /** By address, beginning with "/" and the name of the folder: "/CACHE/photo.jpg". */
  files: new Map<string, Buffer>(),

  permissions: {
    notifications: 'granted',
    microphone: 'granted',
    camera: 'granted',
    location: 'granted',
    files: 'granted',
    contacts: 'granted',
  } as Record<PermissionKind, PermissionState>,
  /** What the user answers when asked for a permission that is still open. */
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
  /** Ids of the accounts whose pushes the shell receives. */
  pushAccounts: [] as string[],
  pushKeepAlive: { configured: false, enabled: false },
  deliveredPushes: [] as PhonePush[],
  notifications: [] as PhoneNotification[],
  isSirenOn: false,
  widgets: undefined as WidgetFeed | undefined,

  position: { latitude: 55.7522, longitude: 37.6156, accuracy: 12 },
  liveLocations: new Set<string>(),
  contacts: [] as NativeContact[],
  /** Those that the app has been given. */
  openedContacts: [] as NativeContact[],
  isPhoneBookConnected: false,
  hasBiometrics: false,
  isUserRecognised: true,
  proxy: undefined as NativeProxy | undefined,
  isProxyReachable: true,

  /** What the user chooses in the file picker; null backs out. */
  filesToPick: [] as PickedNativeFile[] | null,
  /** Address of the photo that the camera takes. */
  photo: '/CACHE/photo.jpg',
  recording: { data: Buffer.from('sound').toString('base64'), mimeType: 'audio/aac', durationMs: 1500 },
  isSpeakerOn: false,
  mayUpdateItself: false,
});

export type Phone = ReturnType<typeof createPhone>;
