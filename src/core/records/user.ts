/** People, the signed-in user and their settings. */

import type { AvatarColor } from '../text/initials';
import type { ChatFolder } from './chat';
import type { EXTENDED_SWITCHES, GENERAL_SWITCHES, KEYBOARD_SWITCHES } from './switches';

export interface User {
  id: string;
  name: string;
  /** The login handle, without "@". */
  username?: string;
  phone?: string;
  email?: string;
  additionalEmail?: string;
  gender?: string;
  bio?: string;
  bioLong?: string;
  avatar?: string;
  initials: string;
  color: AvatarColor;
  online: boolean;
  lastSeenAt?: string;
  verified: boolean;
  statuses: string[];
  social?: SocialLinks;
  profilePermissions?: { time: string; message: string; visible: string; mailing: string };
  profileComment?: { text: string; status: string };
  appVersion?: string;
  relationshipStatus?: string;
  relationshipPartnerUserId?: string;
  relationshipPartner?: string;
  birthDate?: string;
  personalization?: { type: string; value: string };
  /** The public key for secret chats, as stored by the service. */
  publicKey?: string;
}

export interface SocialLinks {
  telegram: string;
  vk: string;
  email: string;
  website: string;
  setka: string;
  phone: string;
}

/** Why an account is blocked. */
export interface AccountBlock {
  typeLabel: string;
  reasonLabel: string;
  details?: string;
  expiresAt?: string;
}

/** An account that this device remembers for switching. */
export interface StoredAccount {
  id: string;
  name: string;
  username?: string;
  avatar?: string;
  initials?: string;
  lastUsedAt: number;
}

type ThemeName = 'light' | 'dark';

export interface Settings extends Partial<typeof GENERAL_SWITCHES> {
  theme?: ThemeName;
  timeFormat?: '12' | '24';
  keyboardSettings?: Partial<typeof KEYBOARD_SWITCHES>;
  chatFolders?: ChatFolder[];
  extendedSettings?: ExtendedSettings;
  [key: string]: unknown;
}

export interface ExtendedSettings extends Partial<typeof EXTENDED_SWITCHES> {
  quickReactions?: string[];
  doubleTapReaction?: string;
  emojiStatus?: string;
  appIcon?: string;
  doNotDisturbUntil?: string | null;
  microphoneDeviceId?: string;
  cameraDeviceId?: string;
  hiddenFolderIds?: string[];
  themePreset?: 'system' | 'user';
  userTheme?: UserTheme;
  customization?: Customization;
  [key: string]: unknown;
}

export interface UserTheme {
  version: 1;
  light: Record<string, string>;
  dark: Record<string, string>;
}

export interface Customization {
  configured: boolean;
  version: 1;
  navigation: Record<string, boolean>;
  bottomTabs: string[];
  settingsSections: string[];
  hiddenContextMenuItems: Record<string, string[]>;
}

export interface PrivacySettings {
  photoVisibility?: string;
  lastSeenVisibility?: string;
  phoneVisibility?: string;
  aboutVisibility?: string;
  writeMessages?: string;
  invite?: string;
  callsVisibility?: string;
  videoCallsVisibility?: string;
  emergencyAlertsVisibility?: string;
  [key: string]: unknown;
}

/** A search result: a person, bot, group or channel. */
export interface SearchEntry {
  id: string;
  kind: 'user' | 'bot' | 'group' | 'channel';
  name: string;
  /** The handle without "@"; empty when there is none. */
  username: string;
  avatar?: string;
  official: boolean;
  verified: boolean;
  projectOfficial: boolean;

  // Groups, channels and bots
  chatId?: string;
  visibility?: 'public' | 'private';
  /** Opens only with an invite. */
  privateAccess?: boolean;

  // Bots
  enabled?: boolean;
  /** Whether the user owns this bot. */
  ownerAccess?: boolean;
}
