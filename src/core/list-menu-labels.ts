/**
 * The texts of the menus in the chat list. What `menu-labels.ts` says of its texts holds for them, too. They stand apart
 * because the first screen needs them.
 */

export const CHAT_MENU = {
  markRead: 'Отметить прочитанным',
  markUnread: 'Отметить непрочитанным',
  pin: 'Закрепить',
  unpin: 'Открепить',
  unmute: 'Включить уведомления',
  mute: 'Отключить уведомления',
  archive: 'Архивировать',
  unarchive: 'Разархивировать',
  folders: 'Папки чата',
  select: 'Выбрать чат',
  clearHistory: 'Очистить историю',
  deleteChat: 'Удалить чат',
  deleteSaved: 'Удалить избранное',
  deleteChannel: 'Удалить канал',
  deleteGroup: 'Удалить группу',
  deleteBot: 'Удалить бота',
  leave: 'Выйти из чата',
} as const;

export const CHAT_LIST_HEADER_MENU = {
  createStory: 'Создать историю',
  refresh: 'Обновить список чатов',
  scanQr: 'Сканер QR-кода',
} as const;
