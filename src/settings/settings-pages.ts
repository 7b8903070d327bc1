import type { ComponentType } from 'react';
import type { SettingsSectionId } from '../core/settings-sections';

export interface SettingsPageProps {
  /** The page for shaping the interface calls it after its first question: true when the user goes on by hand. */
  onCustomizationChoice?: (manual: boolean) => void;
}

/** The sections that have a page. The menu offers no others, and without any there are no settings to open. */
export const SETTINGS_PAGES: Partial<Record<SettingsSectionId, ComponentType<SettingsPageProps>>> = {};

export const hasSettingsPage = (id: string): boolean => Object.hasOwn(SETTINGS_PAGES, id);
