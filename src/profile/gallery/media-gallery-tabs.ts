/*
 * Defines the kinds of media in the gallery, the tab of each with its label and icon, and the
 * nouns for empty tabs.
 */
import type { IconName } from '../../ui/look/TCIcon';

/**
 * getChatMedia sends this value unchanged as a query parameter. A new kind also needs a noun
 * below, or the Record does not compile.
 */
export type MediaGalleryKind = 'photo' | 'video' | 'music' | 'voice' | 'file' | 'links';

export const MEDIA_GALLERY_TABS: readonly { kind: MediaGalleryKind; label: string; icon: IconName }[] = [
  { kind: 'photo', label: 'Фото', icon: 'image' },
  { kind: 'video', label: 'Видео', icon: 'video' },
  { kind: 'music', label: 'Аудио', icon: 'music' },
  { kind: 'voice', label: 'ГС', icon: 'mic' },
  { kind: 'file', label: 'Файлы', icon: 'doc' },
  { kind: 'links', label: 'Ссылки', icon: 'globe' },
];

/** The words for an empty tab, for example "Нет фото". */
export const MEDIA_KIND_NOUNS: Readonly<Record<MediaGalleryKind, string>> = {
  photo: 'фото',
  video: 'видео',
  music: 'аудио',
  voice: 'голосовых',
  file: 'файлов',
  links: 'ссылок',
};
