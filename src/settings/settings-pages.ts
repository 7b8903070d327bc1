import type { ComponentType } from 'react';
import type { SettingsSectionId } from '../core/settings-sections';
import { late } from '../ui/layers/late';

/** What the main screen hands to every page. */
export interface SettingsPageProps {
  /**
   * Called after the first question of the customization page. `manual` is true when the user wants to set everything
   * by hand.
   */
  onCustomizationChoice?: (manual: boolean) => void;
  /** Shows the user's own profile. Missing when the screen has no panel for it. */
  onOpenProfile?: () => void;
}

/** The sections that have a page. Each page is loaded when it is first opened. The menu offers only these sections. */
export const SETTINGS_PAGES: Partial<Record<SettingsSectionId, ComponentType<SettingsPageProps>>> = {
  customization: late(() => import('../customization/CustomizationPage').then((module) => module.CustomizationPage)),
  account: late(() => import('./account/AccountSection').then((module) => module.AccountSection)),
  security: late(() => import('./security/SecuritySection').then((module) => module.SecuritySection)),
  privacy: late(() => import('./privacy/PrivacySection').then((module) => module.PrivacySection)),
  notif: late(() =>
    import('../notifications/settings/NotificationsSection').then((module) => module.NotificationsSection),
  ),
  emergency: late(() =>
    import('../notifications/emergency/EmergencyScreenSection').then((module) => module.EmergencyScreenSection),
  ),
  chats: late(() => import('./chats/ChatsSection').then((module) => module.ChatsSection)),
  folders: late(() => import('./folders/FoldersSection').then((module) => module.FoldersSection)),
  storage: late(() => import('./storage/StoragePage').then((module) => module.StoragePage)),
  permissions: late(() => import('./permissions/PermissionsSection').then((module) => module.PermissionsSection)),
  help: late(() => import('./help/HelpSection').then((module) => module.HelpSection)),
  about: late(() => import('./about/AboutSection').then((module) => module.AboutSection)),
  bots: late(() => import('../bots/BotsPage').then((module) => module.BotsPage)),
  business: late(() => import('../business/BusinessPage').then((module) => module.BusinessPage)),
  development: late(() => import('../devtools/DevelopmentSection').then((module) => module.DevelopmentSection)),
  stickers: late(() => import('../stickers/StickersPage').then((module) => module.StickersPage)),
  devices: late(() => import('./devices/DevicesSection').then((module) => module.DevicesSection)),
};

export const hasSettingsPage = (id: string): boolean => Object.hasOwn(SETTINGS_PAGES, id);
