/**
 * The texts of the context-menu items that users can hide. The switches are in `menu-choices.ts`.
 *
 * A hidden item is stored by its text. Menus must therefore take their labels from here, and changing a text shows a
 * hidden item again.
 */

export const MESSAGE_MENU = {
  reply: 'Ответить',
  edit: 'Редактировать',
  pin: 'Закрепить',
  unpin: 'Открепить',
  copyText: 'Копировать текст',
  select: 'Выбрать сообщение',
  quote: 'Цитировать',
  forward: 'Переслать',
  copyLink: 'Копировать ссылку',
  copyMessageLink: 'Копировать ссылку на сообщение',
  copyPostLink: 'Копировать ссылку на пост',
  saveAsNote: 'Сохранить как заметку',
  setStatus: 'Назначить статус',
  download: 'Скачать',
  downloadAll: 'Скачать все',
  downloadRound: 'Скачать кружок',
  downloadVoice: 'Скачать голосовое',
  openRound: 'Открыть кружок',
  refreshLocation: 'Обновить геопозицию',
  markImportant: 'Добавить в важные',
  showAudience: 'Кто посмотрел',
  views: 'Просмотры',
  sendToIndex: 'Отправить в индексацию',
  delete: 'Удалить',
} as const;

/**
 * `copyLink` has the same text here as in `MESSAGE_MENU` and `LINK_MENU`, so the text alone does
 * not tell which menu an item belongs to. Rewording it in one table leaves the other two
 * unchanged.
 */
export const CHAT_HEADER_MENU = {
  search: 'Поиск в чате',
  goToDate: 'Перейти к дате',
  audioCall: 'Аудиозвонок',
  videoCall: 'Видеозвонок',
  copyLink: 'Копировать ссылку',
  scheduled: 'Запланированные',
  important: 'Важные сообщения',
  export: 'Экспортировать чат',
  settings: 'Настройки чата',
  refresh: 'Обновить сообщения',
} as const;

/**
 * `removeAttachment` and `removeMedia` differ in text, so a stored text stands for only one of
 * them.
 */
export const COMPOSER_MENU = {
  silent: 'Без уведомления',
  schedule: 'Запланировать',
  bold: 'Жирный',
  italic: 'Курсив',
  underline: 'Подчёркнутый',
  strike: 'Зачёркнутый',
  code: 'Код',
  spoiler: 'Спойлер',
  copy: 'Копировать',
  cut: 'Вырезать',
  paste: 'Вставить',
  selectAll: 'Выделить всё',
  addLink: 'Добавить ссылку',
  removeAttachment: 'Удалить вложение',
  removeMedia: 'Убрать медиа',
} as const;

/**
 * Pinning takes two texts, so a stored "Закрепить" says nothing about "Открепить". Both equal the
 * texts in `MESSAGE_MENU`, while `delete` differs by naming the note.
 */
export const NOTE_MENU = {
  share: 'Поделиться заметкой',
  pin: 'Закрепить',
  unpin: 'Открепить',
  delete: 'Удалить заметку',
} as const;

export const LINK_MENU = {
  open: 'Открыть ссылку',
  call: 'Позвонить',
  writeEmail: 'Написать письмо',
  copyLink: 'Копировать ссылку',
  copyPhone: 'Копировать номер',
  copyEmail: 'Копировать адрес',
} as const;

/**
 * "Переслать пост" and the "Переслать" of `MESSAGE_MENU` are different stored texts, although both
 * keys are `forward`.
 */
export const FEED_MENU = {
  forward: 'Переслать пост',
  hide: 'Скрыть из ленты',
} as const;

/**
 * `chats` and `chatListHeader` have no table above; the other six scopes have one each. No type
 * ties a scope to its table, so a new table needs its scope added here by hand.
 */
export type ContextMenuScope =
  | 'messages'
  | 'chats'
  | 'chatHeader'
  | 'composer'
  | 'notes'
  | 'links'
  | 'feed'
  | 'chatListHeader';
