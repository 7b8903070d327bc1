/** The switches that hide items of the context menus. */

import { CHAT_LIST_HEADER_MENU, CHAT_MENU } from './list-menu-labels';
import {
  CHAT_HEADER_MENU,
  COMPOSER_MENU,
  FEED_MENU,
  LINK_MENU,
  MESSAGE_MENU,
  NOTE_MENU,
  type ContextMenuScope,
} from './menu-labels';

/**
 * One switch may stand for several menu items, because a menu words the same action differently
 * depending on state. In the chat list, `pin` covers both "Закрепить" and "Открепить"; with only
 * the first listed, the switch would not cover the item of a chat that is already pinned.
 */
interface ContextMenuChoice {
  /**
   * Unique only within its scope: `pin` and `delete` occur under messages, chats and notes alike.
   * Code that looks up or stores a choice by id needs the scope beside it.
   */
  id: string;
  /** The text of the switch. */
  label: string;
  /** The menu items that the switch hides. */
  labels: readonly string[];
}

/**
 * Groups the switches of one menu. `label` and `description` are texts about the menu as a whole
 * and match no menu item; only the `labels` inside `choices` do that.
 */
interface ContextMenuScopeChoices {
  scope: ContextMenuScope;
  label: string;
  description: string;
  choices: readonly ContextMenuChoice[];
}

/**
 * Items are matched by their text, so the entries take it from the same constants as the menus,
 * and a reworded item stays covered. The compiler does not notice an item that no switch lists: a
 * new text in `CHAT_MENU` must also be added here by hand. At present the eight switches for chats
 * cover all 17 texts of `CHAT_MENU`, plus the two old ones, and `delete` alone takes eight of
 * these, including `leave`.
 */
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
      choice('views', MESSAGE_MENU.showAudience, [MESSAGE_MENU.showAudience, MESSAGE_MENU.views]),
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
        // No menu shows these two any more, but stored customizations still contain them.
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

/**
 * Without `labels`, the switch hides the one item whose text equals its own label, as with
 * `reply`. A list that is passed replaces this default and is not added to it, which is why `pin`
 * repeats its own label there. A switch with wording of its own, such as "Уведомления", must pass
 * a list, or it would cover a text that `CHAT_MENU` does not contain. This must stay a function
 * declaration: the array above calls it while the module loads, and a `const` would not be
 * initialized by then.
 */
function choice(id: string, label: string, labels: readonly string[] = [label]): ContextMenuChoice {
  return { id, label, labels };
}
