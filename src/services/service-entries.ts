/*
 * Holds the entries of the services menu as two fixed lists, one of outside addresses and one of
 * screens inside the app. The menu draws a line between the lists and decides by href or route
 * what a click does. New entries therefore need one of the two, or a click has no effect.
 */
import { CHAT_WEB_BASE, IDENTITY_URL, SERVICE_URLS } from '../config';
import type { IconName } from '../ui/look/TCIcon';

/**
 * If both route and href are set, the menu follows the route and ignores the href.
 */
export interface ServiceEntry {
  /**
   * Must be unique within its list, so that entries can be told apart.
   */
  id: string;
  /**
   * The tile shows a lock instead while the entry is locked.
   */
  icon: IconName;
  /**
   * Stands under the icon and also begins the tooltip. For a locked entry the tooltip has "скоро"
   * after it instead of the purpose.
   */
  label: string;
  /** The purpose of the service, shown in the tooltip. */
  sub: string;
  /** The address of a service outside this app. */
  href?: string;
  /** The screen of a service inside this app. */
  route?: 'notes' | 'calendar' | 'availability';
  accent: string;
  /**
   * A short text on the icon, such as LIVE. A locked entry shows "скоро" there, whatever is set
   * here.
   */
  badge?: string;
  /** Announced, but not available yet. */
  locked?: boolean;
}

/**
 * These entries have an href and no route, so picking one opens its address and then closes the
 * menu.
 */
export const PROJECT_SERVICES: readonly ServiceEntry[] = [
  {
    id: 'chat',
    icon: 'chat',
    label: 'Таво.Чат',
    sub: 'Личные чаты, группы, каналы, боты и файлы, а также секретные чаты со сквозным шифрованием',
    href: CHAT_WEB_BASE,
    accent: '#0075FF',
  },
  {
    id: 'security',
    icon: 'lock',
    label: 'Таво.Безопасность',
    sub: 'Защита аккаунтов и данных: двухфакторный вход, менеджер паролей, контроль безопасности',
    href: SERVICE_URLS.security,
    accent: '#00A500',
  },
  {
    id: 'profile',
    icon: 'user',
    label: 'Таво.Профиль',
    sub: 'Единый профиль сервисов: личные данные, настройки, вход в приложения и доступ',
    href: SERVICE_URLS.profile,
    accent: '#803BD5',
  },
  {
    id: 'id',
    icon: 'id-card',
    label: 'Таво.ID',
    sub: 'Единый вход во все сервисы проекта',
    href: IDENTITY_URL,
    accent: '#110D35',
  },
  {
    id: 'pellix',
    icon: 'link',
    label: 'Pellix',
    sub: 'Короткие ссылки, обмен текстами и файлами',
    href: SERVICE_URLS.pellix,
    accent: '#FF7700',
  },
  {
    id: 'forms',
    icon: 'clipboard',
    label: 'Таво.Формы',
    sub: 'Конструктор форм для анкет, опросов и тестов',
    href: SERVICE_URLS.forms,
    accent: '#FF00AB',
  },
  {
    id: 'cloud',
    icon: 'cloud',
    label: 'Таво.Облако',
    sub: 'Облачная платформа: API, нейросети, инфраструктура и инструменты для разработчиков',
    href: SERVICE_URLS.cloud,
    accent: '#6E8299',
  },
  {
    id: 'nod-lab',
    icon: 'code',
    label: 'Nod-Lab',
    sub: 'Инструменты, книги, статьи и справочники для веб-разработчиков',
    href: SERVICE_URLS.nodLab,
    accent: '#803BD5',
  },
];

/**
 * These entries have a route and no href. Each route has to be a key of the menu's table of
 * openers.
 */
export const MESSENGER_SERVICES: readonly ServiceEntry[] = [
  {
    id: 'availability',
    icon: 'timer',
    label: 'Таво.Доступность',
    sub: 'Статусы и скорость сервисов проекта',
    route: 'availability',
    accent: '#00A500',
    badge: 'LIVE',
  },
  {
    id: 'notes',
    icon: 'note',
    label: 'Таво.Заметки',
    sub: 'Заметки, списки и напоминания',
    route: 'notes',
    accent: '#00A500',
  },
];
