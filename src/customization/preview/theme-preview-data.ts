/** Sample chats and messages for the preview of a theme. */

import type { Chat } from '../../core/records/chat';
import type { Message } from '../../core/records/message';

const PEER_ID = 'theme-preview-peer';
/**
 * The colours are token references and not fixed values, so the avatars follow the theme being
 * previewed.
 */
const COLOR = { bg: 'var(--color-accent-soft)', fg: 'var(--color-accent)' };

/**
 * Fills in what the samples share. The chat is spread last, so its own fields win, and the Pick
 * type makes each sample name all seven.
 */
const sketch = (chat: Pick<Chat, 'id' | 'kind' | 'name' | 'initials' | 'preview' | 'time' | 'unread'>): Chat => ({
  color: COLOR,
  pinned: false,
  messages: [],
  ...chat,
});

/**
 * Serves as the first chat of the list and as the one that is open at the start. Its preview and
 * time repeat the last sample message, so change them together.
 */
export const THEME_PREVIEW_PEER: Chat = {
  ...sketch({
    id: PEER_ID,
    kind: 'dm',
    name: 'Алиса',
    initials: 'А',
    preview: 'Отлично! Тогда до встречи.',
    time: '12:32',
    unread: 2,
  }),
  online: true,
};

export const THEME_PREVIEW_CHATS: readonly Chat[] = [
  THEME_PREVIEW_PEER,
  sketch({
    id: 'theme-preview-team',
    kind: 'group',
    name: 'Команда',
    initials: 'К',
    preview: 'Всё готово, можно посмотреть',
    time: '12:10',
    unread: 5,
  }),
  sketch({
    id: 'theme-preview-saved',
    kind: 'dm',
    name: 'Избранное',
    initials: 'И',
    preview: 'Список дел на завтра',
    time: 'Вчера',
    unread: 0,
  }),
];

/**
 * The reply quotes the second message by id and text, and both must match that message.
 */
export const THEME_PREVIEW_MESSAGES: readonly Message[] = [
  { id: 'theme-preview-in', from: 'them', kind: 'text', text: 'Привет! Встретимся сегодня?', time: '12:30' },
  { id: 'theme-preview-out', from: 'me', kind: 'text', text: 'Да, буду в семь.', time: '12:31', status: 'read' },
  {
    id: 'theme-preview-reply',
    from: 'them',
    kind: 'text',
    text: 'Отлично! Тогда до встречи.',
    time: '12:32',
    replyTo: { id: 'theme-preview-out', author: 'Вы', text: 'Да, буду в семь.' },
    reactions: [{ reaction: '👍', count: 2, userIds: [] }],
  },
];

/** The action of controls that do nothing in a preview. */
export const previewNoop = (): void => {};
