/** The sections of the settings: the items of the menu, the titles of the pages and the addresses. */

import { SETTINGS_SECTION_IDS } from './sections';

/** What stands above each page. The ids are also the addresses: "/settings/<section>". */
export const SETTINGS_SECTIONS = {
  customization: { title: 'Кастомизация', subtitle: 'внешний вид и навигация' },
  account: { title: 'Аккаунт', subtitle: 'личные данные и профиль' },
  security: { title: 'Безопасность', subtitle: 'защита вашего аккаунта' },
  privacy: { title: 'Конфиденциальность', subtitle: 'кто может связаться с вами' },
  notif: { title: 'Уведомления', subtitle: 'звуки и push-уведомления' },
  emergency: { title: 'Экстренная помощь', subtitle: 'помощь и доверенные контакты' },
  chats: { title: 'Чаты', subtitle: 'оформление и общение' },
  folders: { title: 'Папки и разделы', subtitle: 'порядок в списке чатов' },
  storage: { title: 'Данные и память', subtitle: 'файлы и использование памяти' },
  stickers: { title: 'Стикеры', subtitle: 'ваши наборы и избранное' },
  devices: { title: 'Устройства', subtitle: 'подключённые сеансы' },
  permissions: { title: 'Разрешения', subtitle: 'доступ к функциям устройства' },
  help: { title: 'Помощь', subtitle: 'ответы и поддержка' },
  about: { title: 'О приложении', subtitle: 'версия и информация о Таво.Чат' },
  bots: { title: 'Мои боты', subtitle: 'управление вашими ботами' },
  development: { title: 'Development', subtitle: 'инструменты разработчика' },
  business: { title: 'Бизнес-аккаунт', subtitle: 'инструменты для работы' },
} as const;

/**
 * The keys of the record above are the only source of this type, so a new section must be entered
 * there first. It is wider than the menu: "emergency" has a title for its page but stands in none
 * of the menu groups below.
 */
export type SettingsSectionId = keyof typeof SETTINGS_SECTIONS;

/** Whether the id belongs to a section of the settings. */
export const isSettingsSectionId = (id: string): id is SettingsSectionId => Object.hasOwn(SETTINGS_SECTIONS, id);

/**
 * The type of `id` ties each item to an entry in SETTINGS_SECTIONS, so a misspelt section does not
 * compile.
 */
export interface SettingsMenuItem {
  id: SettingsSectionId;
  icon: string;
  /**
   * The menu has its own wording here, apart from the page's `subtitle`: "account" has "Имя,
   * телефон, фото, био" in the menu and "личные данные и профиль" above its page.
   */
  sub: string;
}

export interface SettingsMenuGroup {
  title: string;
  /** Another title for the list in which people choose their sections. */
  choiceTitle?: string;
  /**
   * A section should stand in one group only, because `groupOf` takes the first group that holds
   * it.
   */
  items: readonly SettingsMenuItem[];
}

/**
 * `satisfies` checks the groups against the type, while `as const` keeps the exact ids and titles
 * instead of widening them to strings.
 */
export const SETTINGS_MENU_GROUPS = [
  {
    title: 'Основное',
    items: [
      { id: 'customization', icon: 'brush', sub: 'Таво.Чат под Ваши предпочтения' },
      { id: 'account', icon: 'user', sub: 'Имя, телефон, фото, био' },
      { id: 'security', icon: 'shield', sub: '2FA, ключи, сессии' },
      { id: 'privacy', icon: 'eye', sub: 'Кто видит профиль' },
      { id: 'notif', icon: 'bell', sub: 'Звук, превью, ночь' },
    ],
  },
  {
    title: 'Приложение',
    items: [
      { id: 'chats', icon: 'chats', sub: 'Тема, размер шрифта' },
      { id: 'folders', icon: 'folder', sub: 'Порядок, видимость, списки' },
      { id: 'storage', icon: 'storage', sub: 'Кэш и статистика' },
      { id: 'stickers', icon: 'sticker', sub: 'Локальное хранилище и загрузка' },
      { id: 'devices', icon: 'devices', sub: 'Входы в аккаунт' },
      { id: 'permissions', icon: 'lock', sub: 'Доступы приложения' },
    ],
  },
  {
    title: 'Разработчикам',
    choiceTitle: 'Инструменты',
    items: [
      { id: 'development', icon: 'settings', sub: 'Debug, ids, experiments' },
      { id: 'bots', icon: 'doc', sub: 'Управление ботами' },
    ],
  },
  {
    title: 'Поддержка',
    items: [
      { id: 'help', icon: 'help', sub: 'Ответы на часто задаваемые вопросы' },
      // The menu adds the running version.
      { id: 'about', icon: 'info', sub: 'Версия ' },
    ],
  },
] as const satisfies readonly SettingsMenuGroup[];

/**
 * Kept out of SETTINGS_MENU_GROUPS, so code that goes through that array does not meet this group
 * and has to add it, as `groupOf` does.
 */
export const BUSINESS_MENU_GROUP = {
  title: 'Бизнес',
  items: [{ id: 'business', icon: 'briefcase', sub: 'Часы, автоответы, шаблоны' }],
} as const satisfies SettingsMenuGroup;

/** The sections that the user can hide, with their labels. */
export const SETTINGS_SECTION_LIST = SETTINGS_SECTION_IDS.map((id) => ({
  id,
  label: SETTINGS_SECTIONS[id].title,
  group: groupOf(id),
}));

/**
 * SETTINGS_SECTION_LIST calls this while the module loads. That works because a function
 * declaration is hoisted, but both group constants must stay above the list, or loading fails with
 * a ReferenceError.
 */
function groupOf(id: SettingsSectionId): string {
  const groups: readonly SettingsMenuGroup[] = [...SETTINGS_MENU_GROUPS, BUSINESS_MENU_GROUP];
  const group = groups.find(({ items }) => items.some((item) => item.id === id));
  // "bots" gives "Инструменты", since its group has a `choiceTitle`, and "account" gives
  // "Основное". A section in no group, such as "emergency", would give an empty text.
  return group?.choiceTitle ?? group?.title ?? '';
}
