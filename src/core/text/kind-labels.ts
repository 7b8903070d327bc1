/** The texts that replace a message without text. Each place has its own texts, which fit its space and tone. */

import { type AttachmentKind, attachmentKindOf, type MessageKind } from '../message-kinds';
import { toNumber } from './values';

type Labels = ReadonlyMap<unknown, string>;

const labels = <Kind extends string = AttachmentKind>(table: Record<NoInfer<Kind>, string>): Labels =>
  new Map(Object.entries(table));

const PREVIEW_LABELS = labels({
  photo: '📷 Фото',
  video: '📹 Видео',
  voice: '🎤 Голосовое сообщение',
  round: '📹 Видеосообщение',
  sticker: 'Стикер',
  location: '📍 Геопозиция',
  contact: '👤 Контакт',
  music: '🎵 Аудио',
  audio: '🎵 Аудио',
  file: '📎 Файл',
});

/** For the chat list: "📷 3 фото". */
export function attachmentPreviewLabel(kind: unknown, count: unknown = 1): string {
  if (!kind) return '';
  const number = toNumber(count) || 1;
  if (number > 1 && kind === 'photo') return `📷 ${number} фото`;
  if (number > 1 && kind === 'video') return `📹 ${number} видео`;
  return PREVIEW_LABELS.get(kind) ?? '📎 Вложение';
}

const NOTIFICATION_LABELS = labels<AttachmentKind | 'poll'>({
  photo: 'Фото',
  video: 'Видео',
  voice: 'Голосовое сообщение',
  sticker: 'Стикер',
  file: 'Файл',
  round: 'Видеосообщение',
  music: 'Аудиозапись',
  audio: 'Аудиозапись',
  contact: 'Контакт',
  location: 'Геопозиция',
  poll: 'Опрос',
});

/** For notifications. Undefined for kinds without a text there. */
export const notificationKindLabel = (kind: unknown): string | undefined => NOTIFICATION_LABELS.get(kind);

const EXPORT_LABELS: Record<AttachmentKind, string> = {
  photo: '📷 Фото',
  video: '🎥 Видео',
  voice: '🎤 Голосовое сообщение',
  round: '⚪ Видеосообщение',
  music: '🎵 Аудио',
  audio: '🎵 Аудио',
  sticker: '🩷 Стикер',
  location: '📍 Геопозиция',
  contact: '👤 Контакт',
  file: '📎 Файл',
};

/** For an exported chat. */
export const exportKindLabel = (kind: unknown): string => EXPORT_LABELS[attachmentKindOf(kind)];

/** For copied messages. The details are the question of a poll, or the name and the number of a contact. */
export function copiedKindLabel(kind: unknown, details?: string): string {
  if (kind === 'text') return '';
  const label = kind === 'poll' ? '📊 Опрос' : exportKindLabel(kind);
  return details ? `${label}: ${details}` : label;
}

const MENU_LABELS = labels<MessageKind>({
  text: 'Текст',
  photo: 'Фотография',
  video: 'Видео',
  voice: 'Голосовое сообщение',
  round: 'Видеосообщение',
  file: 'Файл',
  sticker: 'Стикер',
  'media-group': 'Медиа',
  poll: 'Опрос',
  location: 'Геопозиция',
  contact: 'Контакт',
});

/** For the line under the title of the message menu. */
export const menuKindLabel = (kind: unknown): string | undefined => MENU_LABELS.get(kind);

const REPLY_LABELS = labels({
  photo: '📷 Фото',
  video: '🎥 Видео',
  voice: '🎤 Голосовое',
  file: '📎 Файл',
  location: '📍 Геопозиция',
  contact: '👤 Контакт',
  round: '…',
  sticker: '…',
  music: '…',
  audio: '…',
});

/** For the quote above an answer. */
export const replyKindLabel = (kind: unknown): string => REPLY_LABELS.get(kind) ?? '…';

const PINNED_LABELS = labels({
  voice: 'Голосовое сообщение',
  photo: 'Фото',
  video: 'Видео',
  round: 'Видеокружок',
  sticker: 'Стикер',
  music: 'Аудио',
  audio: 'Аудио',
  file: 'Файл',
  location: 'Геопозиция',
  contact: 'Контакт',
});

/** For the banner of pinned messages. */
export const pinnedKindLabel = (kind: unknown): string | undefined => PINNED_LABELS.get(kind);
