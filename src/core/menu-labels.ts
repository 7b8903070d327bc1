/**
 * The texts of the context-menu items that people can hide, and the switches that hide them.
 *
 * A hidden item is stored by its text, so menus take their labels from here, and a text that changes
 * brings an item back that somebody had hidden.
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
  seenBy: 'Кто посмотрел',
  views: 'Просмотры',
  sendToIndex: 'Отправить в индексацию',
  delete: 'Удалить',
} as const;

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

export const FEED_MENU = {
  forward: 'Переслать пост',
  hide: 'Скрыть из ленты',
} as const;

export const CHAT_LIST_HEADER_MENU = {
  createStory: 'Создать историю',
  refresh: 'Обновить список чатов',
  scanQr: 'Сканер QR-кода',
} as const;

export type ContextMenuScope =
  | 'messages'
  | 'chats'
  | 'chatHeader'
  | 'composer'
  | 'notes'
  | 'links'
  | 'feed'
  | 'chatListHeader';

export interface ContextMenuChoice {
  id: string;
  /** The text of the switch. */
  label: string;
  /** The menu items it hides. */
  labels: readonly string[];
}

export interface ContextMenuScopeChoices {
  scope: ContextMenuScope;
  label: string;
  description: string;
  choices: readonly ContextMenuChoice[];
}

export const CONTEXT_MENU_SCOPES: readonly ContextMenuScopeChoices[] = [
  {
    scope: 'messages',
    label: 'Сообщение',
    description: 'Меню по нажатию на сообщение',
    choices: [
      choice('reply', MESSAGE_MENU.reply),
      choice('edit', MESSAGE_MENU.edit),
      choice('pin', MESSAGE_MENU.pin, [MESSAGE_MENU.pin, MESSAGE_MENU.unpin]),
      choice('copy', MESSAGE_MENU.copyText),
      choice('select', MESSAGE_MENU.select),
      choice('quote', MESSAGE_MENU.quote),
      choice('forward', MESSAGE_MENU.forward),
      choice('link', MESSAGE_MENU.copyLink),
      choice('message-link', 'Ссылка на сообщение', [MESSAGE_MENU.copyMessageLink]),
      choice('post-link', 'Ссылка на пост', [MESSAGE_MENU.copyPostLink]),
      choice('note', MESSAGE_MENU.saveAsNote),
      choice('status', MESSAGE_MENU.setStatus),
      choice('download', 'Скачать вложение', [
        MESSAGE_MENU.download,
        MESSAGE_MENU.downloadAll,
        MESSAGE_MENU.downloadRound,
        MESSAGE_MENU.downloadVoice,
      ]),
      choice('open-media', MESSAGE_MENU.openRound),
      choice('location', 'Геопозиция', [MESSAGE_MENU.refreshLocation]),
      choice('important', MESSAGE_MENU.markImportant),
      choice('views', MESSAGE_MENU.seenBy, [MESSAGE_MENU.seenBy, MESSAGE_MENU.views]),
      choice('index', 'Индексация поста', [MESSAGE_MENU.sendToIndex]),
      choice('delete', MESSAGE_MENU.delete),
    ],
  },
  {
    scope: 'chats',
    label: 'Чат в списке',
    description: 'Меню диалога или канала',
    choices: [
      choice('read', 'Статус прочтения', [CHAT_MENU.markRead, CHAT_MENU.markUnread]),
      choice('pin', CHAT_MENU.pin, [CHAT_MENU.pin, CHAT_MENU.unpin]),
      choice('mute', 'Уведомления', [CHAT_MENU.unmute, CHAT_MENU.mute]),
      choice('archive', CHAT_MENU.archive, [CHAT_MENU.archive, CHAT_MENU.unarchive]),
      choice('folders', CHAT_MENU.folders),
      choice('select', CHAT_MENU.select),
      choice('clear', CHAT_MENU.clearHistory),
      choice('delete', CHAT_MENU.deleteChat, [
        CHAT_MENU.deleteChat,
        CHAT_MENU.deleteSaved,
        // No menu shows these two any more; customizations saved earlier still hold them.
        'Покинуть канал',
        'Покинуть группу',
        CHAT_MENU.leave,
        CHAT_MENU.deleteChannel,
        CHAT_MENU.deleteGroup,
        CHAT_MENU.deleteBot,
      ]),
    ],
  },
  {
    scope: 'chatHeader',
    label: 'Шапка чата',
    description: 'Меню в правом верхнем углу чата',
    choices: [
      choice('search', CHAT_HEADER_MENU.search),
      choice('date', CHAT_HEADER_MENU.goToDate),
      choice('audio-call', CHAT_HEADER_MENU.audioCall),
      choice('video-call', CHAT_HEADER_MENU.videoCall),
      choice('link', CHAT_HEADER_MENU.copyLink),
      choice('scheduled', CHAT_HEADER_MENU.scheduled),
      choice('important', CHAT_HEADER_MENU.important),
      choice('export', CHAT_HEADER_MENU.export),
      choice('settings', CHAT_HEADER_MENU.settings),
      choice('refresh', CHAT_HEADER_MENU.refresh),
    ],
  },
  {
    scope: 'composer',
    label: 'Поле ввода',
    description: 'Форматирование и способы отправки',
    choices: [
      choice('silent', COMPOSER_MENU.silent),
      choice('schedule', COMPOSER_MENU.schedule),
      choice('bold', COMPOSER_MENU.bold),
      choice('italic', COMPOSER_MENU.italic),
      choice('underline', COMPOSER_MENU.underline),
      choice('strike', COMPOSER_MENU.strike),
      choice('code', COMPOSER_MENU.code),
      choice('spoiler', COMPOSER_MENU.spoiler),
      choice('clipboard', 'Буфер обмена', [
        COMPOSER_MENU.copy,
        COMPOSER_MENU.cut,
        COMPOSER_MENU.paste,
        COMPOSER_MENU.selectAll,
      ]),
      choice('link', COMPOSER_MENU.addLink),
      choice('attachment', 'Вложения', [COMPOSER_MENU.removeAttachment, COMPOSER_MENU.removeMedia]),
    ],
  },
  {
    scope: 'notes',
    label: 'Заметка',
    description: 'Действия с заметкой',
    choices: [
      choice('share', NOTE_MENU.share),
      choice('pin', NOTE_MENU.pin, [NOTE_MENU.pin, NOTE_MENU.unpin]),
      choice('delete', NOTE_MENU.delete),
    ],
  },
  {
    scope: 'links',
    label: 'Ссылки и контакты',
    description: 'Меню ссылок, телефонов и почты',
    choices: [
      choice('open', 'Открыть или связаться', [LINK_MENU.open, LINK_MENU.call, LINK_MENU.writeEmail]),
      choice('copy', 'Копировать', [LINK_MENU.copyLink, LINK_MENU.copyPhone, LINK_MENU.copyEmail]),
    ],
  },
  {
    scope: 'feed',
    label: 'Публикация в ленте',
    description: 'Меню карточки поста в ленте',
    choices: [choice('forward', FEED_MENU.forward), choice('hide', FEED_MENU.hide)],
  },
  {
    scope: 'chatListHeader',
    label: 'Список чатов',
    description: 'Меню в шапке списка чатов',
    choices: [
      choice('story', CHAT_LIST_HEADER_MENU.createStory),
      choice('refresh', CHAT_LIST_HEADER_MENU.refresh),
      choice('qr', CHAT_LIST_HEADER_MENU.scanQr),
    ],
  },
];

function choice(id: string, label: string, labels: readonly string[] = [label]): ContextMenuChoice {
  return { id, label, labels };
}
