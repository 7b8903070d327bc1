/** Rules for the texts of the profile panel. */

import { formatLastSeen } from '../conversation/header/status-lines';
import type { Chat } from '../core/records/chat';
import { memberCountOf } from '../core/records/chat-members';
import { isDirectChat } from '../core/records/chat-rights';
import { userOfPlaceholder } from '../core/records/chat-id';
import { formatBirthDateWithAge, formatRelationship, RELATIONSHIP_STATUS_NONE } from '../core/records/profile-details';
import type { ExtendedSettings } from '../core/records/user';
import { pluralRu } from '../core/text/plural';
import type { IconName } from '../ui/look/TCIcon';
import type { PeerProfile } from './read-peer-profile';

/** For example "12 участников". */
function participantsOf(chat: Chat): string {
  // A count of 0 becomes 1, so the text is then "1 участник".
  const count = Math.max(1, memberCountOf(chat));
  return `${count} ${pluralRu(count, 'участник', 'участника', 'участников')}`;
}

/**
 * A missing count reads as 0 and gives "0 подписчиков". Only the shown number gets digit grouping;
 * the plural form is chosen from the raw number.
 */
const subscribersOf = ({ subscribers = 0 }: Chat): string =>
  `${subscribers.toLocaleString('ru-RU')} ${pluralRu(subscribers, 'подписчик', 'подписчика', 'подписчиков')}`;

interface ProfileStatus {
  text: string;
  icon?: IconName;
}

/** The line below the name. It has no icon when the person is online. */
export function profileStatus(chat: Chat, isTyping: boolean): ProfileStatus | null {
  // The order decides here: a saved chat has no line at all, and chats that are not direct return
  // before typing is looked at. Typing then wins over being online, and the last visit is left for
  // direct chats with neither.
  if (chat.saved) return null;
  if (chat.kind === 'channel') return { text: subscribersOf(chat), icon: 'globe' };
  if (!isDirectChat(chat)) return { text: participantsOf(chat), icon: 'users' };
  if (isTyping) return { text: 'печатает…' };
  if (chat.online) return { text: 'в сети' };
  return { text: formatLastSeen(chat.lastSeenAt, Date.now()), icon: 'clock' };
}

export interface ProfileInfoRow {
  icon: IconName;
  label: string;
  value: string;
  /** The part that a press opens. Without it, a press copies the value. */
  opens?: { kind: 'partner'; userId: string } | { kind: 'friends' } | { kind: 'members' };
}

interface ProfileFacts {
  chat: Chat;
  peer?: PeerProfile;
  /**
   * Decides only whether the partner row opens; the rows of friends and members open regardless.
   */
  canOpenPeople: boolean;
  shows: Pick<ExtendedSettings, 'showChatId' | 'showUserId'>;
}

/** The known details, in the order of the panel. */
export function profileInfoRows({ chat, peer, canOpenPeople, shows }: ProfileFacts): ProfileInfoRow[] {
  const { kind, phone, login, peerId, relationshipPartnerUserId: partnerId } = chat;
  const isPersonal = isDirectChat(chat) && !chat.saved;
  // Tells whether this kind of chat may show phone rows, not whether a number is known.
  const hasPhone = kind === 'dm' && isPersonal;
  // An explicit `false` from the profile stays, because `??` replaces only a missing answer.
  // Without an answer, a known number counts as confirmed, and with no number the state stays
  // unknown, so neither confirmation row appears. A known number with `false` gives just the
  // number row.
  const isConfirmed = peer?.phoneVerified ?? (phone ? true : undefined);
  const relationship = chat.relationshipStatus ?? RELATIONSHIP_STATUS_NONE;
  const birthday = formatBirthDateWithAge(chat.birthDate);
  const friends = peer?.friendCount ?? 0;
  // Each entry is a row or the falsy value of its failed condition, and the order here is the
  // order on the panel. Empty texts are possible because a field such as `login` can itself be the
  // failed condition.
  const rows: (ProfileInfoRow | false | undefined | '')[] = [
    hasPhone && phone && { icon: 'phone', label: 'Номер телефона', value: phone },
    hasPhone && !phone && isConfirmed === false && { icon: 'phone', label: 'Номер телефона', value: 'Не подтверждён' },
    login && kind !== 'bot' && { icon: 'at', label: 'Логин', value: `@${login.replace(/^@/, '')}` },
    isPersonal &&
      relationship !== RELATIONSHIP_STATUS_NONE && {
        icon: 'user',
        label: 'Семейное положение',
        value: formatRelationship(relationship, chat.relationshipPartner),
        opens: partnerId && canOpenPeople ? { kind: 'partner', userId: partnerId } : undefined,
      },
    isPersonal && birthday && { icon: 'gift', label: 'День рождения', value: birthday },
    hasPhone && isConfirmed && { icon: 'phone', label: 'Номер телефона', value: 'Подтверждённый' },
    isPersonal &&
      friends > 0 && {
        icon: 'streetView',
        label: 'Друзья',
        value: `${friends} ${pluralRu(friends, 'друг', 'друга', 'друзей')}`,
        opens: { kind: 'friends' },
      },
    shows.showChatId && userOfPlaceholder(chat.id) === undefined && { icon: 'qr', label: 'Chat ID', value: chat.id },
    shows.showUserId && peerId && { icon: 'user', label: 'User ID', value: peerId },
    isPersonal && chat.appVersion && { icon: 'doc', label: 'Версия', value: chat.appVersion },
    chat.projectOfficial && { icon: 'shield-ok', label: 'Системный', value: 'Официальный чат проекта' },
    kind === 'channel' && { icon: 'globe', label: 'Канал', value: subscribersOf(chat) },
    kind === 'group' && {
      icon: 'users',
      label: 'Участники',
      value: participantsOf(chat),
      opens: { kind: 'members' },
    },
    kind === 'bot' && {
      icon: 'at',
      label: 'Логин',
      value: chat.botUsername ? `@${chat.botUsername.replace(/^@/, '')}` : 'Сервисный аккаунт',
    },
  ];
  // Removes the failed conditions and narrows the type to rows.
  return rows.filter((row): row is ProfileInfoRow => Boolean(row));
}

const KIND_WORDS = { dm: 'Сотрудник', secret: 'Сотрудник', group: 'Группа', channel: 'Канал', bot: 'Бот' } as const;

/** The label of the project's own people and chats. */
export function projectTag(chat: Chat): string | null {
  // Direct chats are judged by the project mark alone, so an account that is merely official gets
  // no label.
  const belongs = isDirectChat(chat) ? chat.projectOfficial : chat.official;
  return belongs ? `${KIND_WORDS[chat.kind]} ТАВОЛЕН` : null;
}

export interface ProfileSocialLink {
  key: string;
  label: string;
  icon: IconName;
  url: string;
}

/**
 * The order here is the order of the links. The first word also names the field, so `vk` is read
 * from `public_vk`. The last is the scheme to put in front; where it is empty, the value is
 * treated as a web address.
 */
const SOCIAL_LINKS = [
  ['vk', 'ВКонтакте', 'users', ''],
  ['tg', 'Telegram', 'send', ''],
  ['email', 'Электронная почта', 'mail', 'mailto:'],
  ['phone', 'Телефон', 'phone', 'tel:'],
  ['site', 'Сайт', 'globe', ''],
  ['setka', 'Сетка', 'grid', ''],
] as const;

export function profileSocialLinks(social: Record<string, unknown> = {}): ProfileSocialLink[] {
  return SOCIAL_LINKS.flatMap(([key, label, icon, scheme]) => {
    const value = social[`public_${key}`];
    // The empty list makes `flatMap` leave the link out.
    if (typeof value !== 'string' || !value.trim()) return [];
    const url = scheme ? scheme + value.trim() : webAddress(value.trim());
    return [{ key, label, icon: icon as IconName, url }];
  });
}

/** Adds "https://" to addresses that people have typed without it. */
export const webAddress = (text: string): string => (/^[a-z][a-z\d+.-]*:/i.test(text) ? text : `https://${text}`);
