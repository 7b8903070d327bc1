/** The privacy settings and their possible choices. */

import type { IconName } from '../../ui/look/TCIcon';
import type { TileTone } from '../../ui/look/IconTile';

const PRIVACY_AUDIENCES = ['everyone', 'contacts', 'friends', 'friends_and_contacts', 'nobody'] as const;

export type PrivacyAudience = (typeof PRIVACY_AUDIENCES)[number];

const PRIVACY_AUDIENCE_LABELS: Readonly<Record<PrivacyAudience, string>> = {
  everyone: 'Все',
  contacts: 'Контакты',
  friends: 'Только друзья',
  friends_and_contacts: 'Друзья и контакты',
  nobody: 'Никто',
};

const EMERGENCY_ALERT_AUDIENCES: readonly PrivacyAudience[] = ['everyone', 'friends', 'contacts', 'nobody'];

export interface PrivacyField {
  key: string;
  icon: IconName;
  tone?: TileTone;
  label: string;
}

/** The first four settings limit what others can see, the others what they can do. */
export const PRIVACY_FIELDS = [
  { key: 'photoVisibility', icon: 'user', label: 'Фото профиля' },
  { key: 'lastSeenVisibility', icon: 'timer', label: 'Был в сети' },
  { key: 'phoneVisibility', icon: 'phone', label: 'Номер телефона' },
  { key: 'aboutVisibility', icon: 'info', label: 'О себе' },
  { key: 'writeMessages', icon: 'send', label: 'Кто может писать' },
  { key: 'invite', icon: 'users', label: 'Добавление в группы' },
  { key: 'callsVisibility', icon: 'phone', label: 'Аудиозвонки' },
  { key: 'videoCallsVisibility', icon: 'video', label: 'Видеозвонки' },
  { key: 'emergencyAlertsVisibility', icon: 'bell', tone: 'red', label: 'Аварийные тревоги от пользователей' },
] as const satisfies readonly PrivacyField[];

const isAlertField = (key: string) => key === 'emergencyAlertsVisibility';

/** The choices of a setting. "Everyone" is also possible for alerts, but never the default. */
export const audiencesOf = (key: string): readonly { value: PrivacyAudience; label: string }[] =>
  (isAlertField(key) ? EMERGENCY_ALERT_AUDIENCES : PRIVACY_AUDIENCES).map((value) => ({
    value,
    label: isAlertField(key) && value === 'everyone' ? 'Все пользователи' : PRIVACY_AUDIENCE_LABELS[value],
  }));

/** The audience of a field that was never chosen. */
export const defaultAudienceOf = (key: string): PrivacyAudience => (isAlertField(key) ? 'nobody' : 'everyone');
