/** The sections of the app that the navigation offers. */

interface NavItem {
  id: string;
  label: string;
  icon: string;
}

/** The menu of the navigation. Dividers separate the groups. */
export const SIDEBAR_MENU_ITEMS = [
  { id: 'settings', label: 'Настройки', icon: 'settings', group: 0 },
  { id: 'saved', label: 'Избранное', icon: 'bookmark', group: 0 },
  { id: 'archive', label: 'Архив', icon: 'archive', group: 0 },
  { id: 'contacts', label: 'Контакты', icon: 'users', group: 1 },
  { id: 'feed', label: 'Лента', icon: 'globe', group: 1 },
  { id: 'notifications', label: 'Уведомления', icon: 'bell', group: 1 },
  { id: 'services', label: 'Сервисы', icon: 'grid', group: 2 },
  { id: 'notes', label: 'Заметки', icon: 'note', group: 3 },
  { id: 'calendar', label: 'Календарь', icon: 'calendar', group: 3 },
] as const satisfies readonly (NavItem & { group: number })[];

export type SidebarMenuItem = (typeof SIDEBAR_MENU_ITEMS)[number];
type BottomTab = Exclude<SidebarMenuItem, { id: 'settings' }>;

/** The sections that the user can put into the phone's bottom bar. */
export const BOTTOM_TAB_CANDIDATES: readonly BottomTab[] = SIDEBAR_MENU_ITEMS.filter(
  (item): item is BottomTab => item.id !== 'settings',
);

/** The navigation of a wide window. Its first item is also the first in the phone's bottom bar. */
export const DESKTOP_NAV_ITEMS = [
  { id: 'chats', label: 'Чаты', icon: 'chats' },
  { id: 'contacts', label: 'Контакты', icon: 'users' },
  { id: 'feed', label: 'Лента', icon: 'globe' },
  { id: 'saved', label: 'Избранное', icon: 'bookmark' },
  { id: 'archive', label: 'Архив', icon: 'archive' },
] as const satisfies readonly NavItem[];

/** The sections of the settings that the user can hide. "customization" is always shown. */
export const SETTINGS_SECTION_IDS = [
  'account',
  'security',
  'privacy',
  'notif',
  'chats',
  'folders',
  'storage',
  'stickers',
  'devices',
  'permissions',
  'bots',
  'development',
  'help',
  'about',
  'business',
] as const;

/** The folder tabs that are hidden until the user chooses which ones to show. */
export const DEFAULT_HIDDEN_FOLDER_IDS: readonly string[] = ['personal', 'channels', 'groups', 'bots'];
