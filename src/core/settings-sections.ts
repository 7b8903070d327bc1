/** The sections of the settings: the items of the menu, the titles of the pages and the addresses. */

import { SETTINGS_SECTION_IDS } from './sections';

/** The sections with an address "/settings/<section>". */
const SETTINGS_ROUTE_SECTIONS = [
  'customization',
  'account',
  'security',
  'privacy',
  'notif',
  'emergency',
  'chats',
  'folders',
  'storage',
  'stickers',
  'devices',
  'permissions',
  'help',
  'about',
  'bots',
  'development',
  'business',
] as const;

export type SettingsSectionId = (typeof SETTINGS_ROUTE_SECTIONS)[number];

/** Whether the id belongs to a section of the settings. */
export function isSettingsSectionId(id: string): id is SettingsSectionId {
  return (SETTINGS_ROUTE_SECTIONS as readonly string[]).includes(id);
}

export const SETTINGS_SECTION_TITLES: Readonly<Record<SettingsSectionId, string>> = {
  customization: 'Кастомизация',
  account: 'Аккаунт',
  security: 'Безопасность',
  privacy: 'Конфиденциальность',
  notif: 'Уведомления',
  emergency: 'Экстренная помощь',
  chats: 'Чаты',
  folders: 'Папки и разделы',
  storage: 'Данные и память',
  stickers: 'Стикеры',
  devices: 'Устройства',
  permissions: 'Разрешения',
  help: 'Помощь',
  about: 'О приложении',
  bots: 'Мои боты',
  development: 'Development',
  business: 'Бизнес-аккаунт',
};

const GROUPS: Readonly<Record<(typeof SETTINGS_SECTION_IDS)[number], string>> = {
  account: 'Основное',
  security: 'Основное',
  privacy: 'Основное',
  notif: 'Основное',
  chats: 'Приложение',
  folders: 'Приложение',
  storage: 'Приложение',
  stickers: 'Приложение',
  devices: 'Приложение',
  permissions: 'Приложение',
  bots: 'Инструменты',
  development: 'Инструменты',
  help: 'Поддержка',
  about: 'Поддержка',
  business: 'Бизнес',
};

/** The sections that the user can hide, with their labels. */
export const SETTINGS_SECTION_LIST = SETTINGS_SECTION_IDS.map((id) => ({
  id,
  label: SETTINGS_SECTION_TITLES[id],
  group: GROUPS[id],
}));

export const SETTINGS_SECTION_SUBTITLES: Readonly<Record<SettingsSectionId, string>> = {
  customization: 'внешний вид и навигация',
  account: 'личные данные и профиль',
  security: 'защита вашего аккаунта',
  privacy: 'кто может связаться с вами',
  notif: 'звуки и push-уведомления',
  emergency: 'помощь и доверенные контакты',
  chats: 'оформление и общение',
  folders: 'порядок в списке чатов',
  storage: 'файлы и использование памяти',
  stickers: 'ваши наборы и избранное',
  devices: 'подключённые сеансы',
  permissions: 'доступ к функциям устройства',
  help: 'ответы и поддержка',
  about: 'версия и информация о Таво.Чат',
  bots: 'управление вашими ботами',
  development: 'инструменты разработчика',
  business: 'инструменты для работы',
};

export interface SettingsMenuItem {
  id: SettingsSectionId;
  icon: string;
  label: string;
  sub: string;
}

export interface SettingsMenuGroup {
  title: string;
  items: readonly SettingsMenuItem[];
}

export const SETTINGS_MENU_GROUPS = [
  {
    title: 'Основное',
    items: [
      { id: 'customization', icon: 'brush', label: 'Кастомизация', sub: 'Таво.Чат под Ваши предпочтения' },
      { id: 'account', icon: 'user', label: 'Аккаунт', sub: 'Имя, телефон, фото, био' },
      { id: 'security', icon: 'shield', label: 'Безопасность', sub: '2FA, ключи, сессии' },
      { id: 'privacy', icon: 'eye', label: 'Конфиденциальность', sub: 'Кто видит профиль' },
      { id: 'notif', icon: 'bell', label: 'Уведомления', sub: 'Звук, превью, ночь' },
    ],
  },
  {
    title: 'Приложение',
    items: [
      { id: 'chats', icon: 'chats', label: 'Чаты', sub: 'Тема, размер шрифта' },
      { id: 'folders', icon: 'folder', label: 'Папки и разделы', sub: 'Порядок, видимость, списки' },
      { id: 'storage', icon: 'storage', label: 'Данные и память', sub: 'Кэш и статистика' },
      { id: 'stickers', icon: 'sticker', label: 'Стикеры', sub: 'Локальное хранилище и загрузка' },
      { id: 'devices', icon: 'devices', label: 'Устройства', sub: 'Входы в аккаунт' },
      { id: 'permissions', icon: 'lock', label: 'Разрешения', sub: 'Доступы приложения' },
    ],
  },
  {
    title: 'Разработчикам',
    items: [
      { id: 'development', icon: 'settings', label: 'Development', sub: 'Debug, ids, experiments' },
      { id: 'bots', icon: 'doc', label: 'Мои боты', sub: 'Управление ботами' },
    ],
  },
  {
    title: 'Поддержка',
    items: [
      { id: 'help', icon: 'help', label: 'Помощь', sub: 'Ответы на часто задаваемые вопросы' },
      // The menu adds the running version.
      { id: 'about', icon: 'info', label: 'О приложении', sub: 'Версия ' },
    ],
  },
] as const satisfies readonly SettingsMenuGroup[];

export const BUSINESS_MENU_GROUP = {
  title: 'Бизнес',
  items: [{ id: 'business', icon: 'briefcase', label: 'Бизнес-аккаунт', sub: 'Часы, автоответы, шаблоны' }],
} as const satisfies SettingsMenuGroup;
