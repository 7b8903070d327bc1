import { readLocalJson, storeLocalValue } from '../../platform/browser/local-storage';
import type { Customization, Settings } from '../records/user';
import { BOTTOM_TAB_CANDIDATES, SETTINGS_SECTION_IDS } from '../sections';

const NAVIGATION_SECTIONS = [
  'chats',
  'feed',
  'settings',
  'contacts',
  'saved',
  'archive',
  'services',
  'calendar',
  'notes',
  'notifications',
];
const MAX_BOTTOM_TABS = 3;

/** A new block that shows everything. */
export function defaultCustomization(): Customization {
  return {
    configured: true,
    version: 1,
    navigation: Object.fromEntries(NAVIGATION_SECTIONS.map((id) => [id, true])),
    bottomTabs: ['feed', 'saved'],
    settingsSections: [...SETTINGS_SECTION_IDS],
    hiddenContextMenuItems: {},
  };
}

/** Completes a stored block, so that readers find every field. */
export function normalizeCustomization(block: Partial<Customization> | null | undefined): Customization {
  const defaults = defaultCustomization();
  if (!block?.configured) return defaults;
  return {
    ...defaults,
    ...block,
    configured: true,
    navigation: { ...defaults.navigation, ...recordOf(block.navigation), chats: true, settings: true },
    bottomTabs: normalizeBottomTabs(block),
    settingsSections: Array.isArray(block.settingsSections) ? block.settingsSections : defaults.settingsSections,
    hiddenContextMenuItems: Object.fromEntries(
      Object.entries(recordOf(block.hiddenContextMenuItems)).filter(([, labels]) => Array.isArray(labels)),
    ),
  };
}

/** A settings patch that changes the customization. A user without one begins with the block that shows everything. */
export const customizationPatch =
  (change: (block: Customization) => Customization) =>
  ({ extendedSettings }: Settings): Partial<Settings> => ({
    extendedSettings: { customization: change(normalizeCustomization(extendedSettings?.customization)) },
  });

/**
 * The settings with the user's customization. The device remembers a configured block, and uses it when the service
 * sends settings without one.
 */
export function withRememberedCustomization(settings: Settings, userId: string | null | undefined): Settings {
  if (!userId) return settings;
  const key = storageKey(userId);
  const arriving = settings.extendedSettings?.customization;
  if (arriving?.configured) {
    // Settings change often, but the block in them rarely does.
    if (remembered.get(key) !== arriving) storeLocalValue(key, JSON.stringify(arriving));
    remembered.set(key, arriving);
    return settings;
  }
  const known = rememberedCustomization(userId);
  return known ? { ...settings, extendedSettings: { ...settings.extendedSettings, customization: known } } : settings;
}

/** The customization that this device remembers for the user. It is available before the settings are loaded. */
export function rememberedCustomization(userId: string): Customization | undefined {
  const key = storageKey(userId);
  const known = remembered.get(key);
  if (known) return known;
  const stored = readLocalJson(key) as Customization | null;
  if (stored?.configured !== true || stored.version !== 1) return undefined;
  remembered.set(key, stored);
  return stored;
}

const remembered = new Map<string, Customization>();
const storageKey = (userId: string): string => `chat:customization:${userId}`;

function normalizeBottomTabs(block: Partial<Customization>): string[] {
  const fallback = recordOf(block.navigation).feed === false ? ['saved'] : ['feed', 'saved'];
  const wanted: unknown[] = Array.isArray(block.bottomTabs) ? block.bottomTabs : fallback;
  const known = wanted.filter(
    (id): id is string => typeof id === 'string' && BOTTOM_TAB_CANDIDATES.some((candidate) => candidate.id === id),
  );
  return [...new Set(known)].slice(0, MAX_BOTTOM_TABS);
}

function recordOf<T>(value: Record<string, T> | null | undefined): Record<string, T> {
  return typeof value === 'object' && value !== null && !Array.isArray(value) ? value : {};
}
