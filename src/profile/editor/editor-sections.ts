/*
 * Lists the sections of the profile editor as constant data and derives the type of their ids from
 * it. `as const` keeps each id as a literal, and `satisfies` checks the entries against the
 * interface without widening them. A new entry therefore extends the id type by itself.
 */
import type { TileTone } from '../../ui/look/IconTile';
import type { IconName } from '../../ui/look/TCIcon';

interface EditorSection {
  id: string;
  label: string;
  description: string;
  icon: IconName;
  tone?: TileTone;
}

/** The sections of the public profile that the user can edit. */
export const PROFILE_EDITOR_SECTIONS = [
  { id: 'appearance', label: 'Фото и пол', description: 'Аватар и основные данные', icon: 'user' },
  {
    id: 'contacts',
    label: 'Контакты',
    description: 'Email и телефон с подтверждением',
    icon: 'phone',
    tone: 'green',
  },
  { id: 'social', label: 'Публичные ссылки', description: 'Соцсети, сайт и контакты для связи', icon: 'globe' },
  { id: 'description', label: 'Описание', description: 'Короткая и подробная информация о вас', icon: 'info' },
  { id: 'access', label: 'Доступ', description: 'Пароль аккаунта', icon: 'shield', tone: 'green' },
  {
    id: 'personalization',
    label: 'Оформление',
    description: 'Цвет или обложка публичного профиля',
    icon: 'image',
    tone: 'purple',
  },
  { id: 'comment', label: 'Отзыв', description: 'Отзыв о проекте и его статус', icon: 'chat', tone: 'orange' },
] as const satisfies readonly EditorSection[];

/**
 * The union 'appearance' | 'contacts' | 'social' and so on. If the list were annotated as
 * `EditorSection[]`, this would be plain `string`, and a misspelt id would compile.
 */
export type ProfileEditorSectionId = (typeof PROFILE_EDITOR_SECTIONS)[number]['id'];
