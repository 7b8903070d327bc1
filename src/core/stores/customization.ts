import { readLocalJson, storeLocalValue } from '../../platform/local-storage';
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

/** A new block with everything shown. */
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

/** The block as every reader takes it: complete, whatever was stored. */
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

/**
 * The settings with the customization that counts on this device: a configured block is remembered for the user,
 * and stands in when the server sends settings without one.
 */
export function withRememberedCustomization(settings: Settings, userId: string | null | undefined): Settings {
  if (!userId) return settings;
  const key = storageKey(userId);
  const arriving = settings.extendedSettings?.customization;
  if (arriving?.configured) {
    // Settings are patched often, the block in them rarely changes.
    if (remembered.get(key) !== arriving) storeLocalValue(key, JSON.stringify(arriving));
    remembered.set(key, arriving);
    return settings;
  }
  const known = rememberedCustomization(userId);
  return known ? { ...settings, extendedSettings: { ...settings.extendedSettings, customization: known } } : settings;
}

/** What this device knows of the user's choice, also before the settings are there. */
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
