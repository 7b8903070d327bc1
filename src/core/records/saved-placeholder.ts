import type { Chat } from './chat';
import { SAVED_PLACEHOLDER_CHAT_ID } from './chat-id';

/** The chat with the saved messages, as shown before its first use creates it on the service. */
export const SAVED_PLACEHOLDER: Chat = {
  id: SAVED_PLACEHOLDER_CHAT_ID,
  kind: 'dm',
  name: 'Избранное',
  initials: 'ИЗ',
  color: { bg: 'rgba(0,117,255,0.14)', fg: '#0075FF' },
  saved: true,
  messages: [],
  preview: 'Сохранённые сообщения',
  time: '',
  unread: 0,
  pinned: false,
};
