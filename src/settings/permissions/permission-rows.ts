/** The permissions that the app may request from a phone or browser, with the reasons. */

import type { PermissionKind } from '../../platform/browser/permissions';
import type { IconName } from '../../ui/look/TCIcon';

/**
 * One entry serves both display and requests. Android mostly works with the names in `android`,
 * other devices with `kind`, and visibleRows decides from `key` and `kind` which entries a device
 * shows.
 */
export interface PermissionRow {
  /**
   * Indexes the permission states, the set of requested permissions and the busy marker, so it
   * must be unique. It must also differ from 'all', 'emergency-core' and the system access names,
   * which share that marker. Other modules compare 'notifications', 'backgroundLocation' and
   * 'audio' literally, so renaming one of these keys here alone changes their behaviour.
   */
  key: string;
  icon: IconName;
  label: string;
  /** The name in browsers and on iPhones. Missing when only Android has the permission. */
  kind?: PermissionKind;
  /** The names in Android. One granted permission is enough. */
  android: readonly string[];
  description: string;
}

/**
 * Adds the Android prefix: named('CAMERA') gives ['android.permission.CAMERA'].
 */
const named = (...names: string[]) => names.map((name) => `android.permission.${name}`);

/**
 * Either name is enough, so a user who allows only the approximate location still counts as having
 * granted it. The same check decides whether the location must be requested before the background
 * location.
 */
export const LOCATION_PERMISSIONS = named('ACCESS_FINE_LOCATION', 'ACCESS_COARSE_LOCATION');
/**
 * Requested in a call of its own, after the location in the foreground.
 */
export const BACKGROUND_LOCATION_PERMISSIONS = named('ACCESS_BACKGROUND_LOCATION');

/**
 * The order is the order on screen and, outside Android, also the order in which "allow all" asks.
 * The notifications entry has an empty Android list because its state is read and requested
 * through `kind`; a check of an empty list would never find a grant. The background location has
 * no `kind`, so outside Android it reads as 'unavailable'. Photos and audio share the kind
 * 'files', which browsers do not show, and iPhones show only the photos row.
 */
export const PERMISSION_ROWS: readonly PermissionRow[] = [
  {
    key: 'notifications',
    icon: 'bell',
    label: 'Уведомления',
    kind: 'notifications',
    android: [],
    description: 'Сообщения появляются на экране, даже когда приложение закрыто.',
  },
  {
    key: 'microphone',
    icon: 'mic',
    label: 'Микрофон',
    kind: 'microphone',
    android: named('RECORD_AUDIO'),
    description: 'Запись голосовых сообщений и видеокружков.',
  },
  {
    key: 'camera',
    icon: 'video',
    label: 'Камера',
    kind: 'camera',
    android: named('CAMERA'),
    description: 'Видеокружки и съёмка фото прямо в чате.',
  },
  {
    key: 'location',
    icon: 'map',
    label: 'Геолокация',
    kind: 'location',
    android: LOCATION_PERMISSIONS,
    description: 'Отправка вашей точки на карте и диагностика геопозиции для обращения в поддержку.',
  },
  {
    key: 'backgroundLocation',
    icon: 'map',
    label: 'Геолокация в фоне',
    android: BACKGROUND_LOCATION_PERMISSIONS,
    description: 'Обновление онлайн-геопозиции, даже когда приложение свернуто.',
  },
  {
    key: 'photos',
    icon: 'image',
    label: 'Фото и видео',
    kind: 'files',
    android: named('READ_MEDIA_IMAGES', 'READ_MEDIA_VIDEO'),
    description: 'Прикрепление фото и видео к сообщениям, сохранение медиа в галерею.',
  },
  {
    key: 'audio',
    icon: 'doc',
    label: 'Музыка и аудио',
    kind: 'files',
    android: named('READ_MEDIA_AUDIO'),
    description: 'Отправка музыки и аудиофайлов из памяти устройства.',
  },
  {
    key: 'contacts',
    icon: 'user',
    label: 'Контакты',
    kind: 'contacts',
    android: named('READ_CONTACTS'),
    description:
      'Подключить всю телефонную книгу и обновлять её при открытии контактов. Данные сохраняются на устройстве.',
  },
];

/** These permissions are requested together. Android needs a separate request for the location in the background. */
export const ANDROID_REQUEST_ALL_PERMISSIONS: readonly string[] = [
  ...named('POST_NOTIFICATIONS'),
  ...PERMISSION_ROWS.filter(({ key }) => key !== 'backgroundLocation').flatMap(({ android }) => android),
  ...named('READ_EXTERNAL_STORAGE', 'WRITE_EXTERNAL_STORAGE', 'READ_MEDIA_VISUAL_USER_SELECTED'),
];

/**
 * Has no key or state, because these entries are only displayed and never requested.
 */
interface SystemAccess {
  icon: IconName;
  /**
   * Serves as the React key of its row, so it must be unique within its list.
   */
  label: string;
  description: string;
}

/** Permissions that the system grants without asking the user. */
export const NATIVE_SYSTEM_ACCESSES: readonly SystemAccess[] = [
  { icon: 'globe', label: 'Интернет', description: 'Подключение к серверу — отправка и получение сообщений.' },
  { icon: 'globe', label: 'Сеть и Wi-Fi', description: 'Определение состояния соединения и переключений сети.' },
  { icon: 'bell', label: 'Вибрация', description: 'Виброотклик и вибрация при входящих сообщениях.' },
  {
    icon: 'refresh',
    label: 'Автозапуск после перезагрузки',
    description: 'Восстановление фоновых задач после включения устройства.',
  },
  {
    icon: 'lock',
    label: 'Защита от наложений',
    description: 'Скрывает поверхностные окна других приложений на PIN, биометрии и секретных экранах.',
  },
];

/**
 * Takes the place of the native list when the app runs in a browser; the two are never shown
 * together.
 */
export const WEB_SYSTEM_ACCESSES: readonly SystemAccess[] = [
  {
    icon: 'globe',
    label: 'Интернет',
    description: 'Подключение к серверу, загрузка сообщений и медиа через браузер.',
  },
  {
    icon: 'refresh',
    label: 'Состояние сети',
    description: 'Определение online/offline и показ страницы переподключения.',
  },
  {
    icon: 'doc',
    label: 'Локальное хранилище',
    description: 'Кэш чатов, черновики, тема и настройки интерфейса в браузере.',
  },
  {
    icon: 'settings',
    label: 'Буфер обмена',
    description: 'Копирование ссылок и технической информации только по вашему нажатию.',
  },
];
