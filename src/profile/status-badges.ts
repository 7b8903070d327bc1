/** The badges for the statuses of people in the project. */

import { PROFILE_WEB_ORIGIN } from '../config';

interface ProfileStatusInfo {
  name: string;
  description: string;
}

const staffBadge = (icon: string, description: string) => ({ icon, info: { name: 'Сотрудник', description } });
const founderBadge = staffBadge('business-bag.svg', 'Tech Founder ТАВОЛЕН');

const BADGES = new Map([
  ['owner', founderBadge],
  ['founder', founderBadge],
  ['admin', staffBadge('admin.svg', 'Работает в ТАВОЛЕН Администратором')],
  ['moderator', staffBadge('moderator.svg', 'Работает в ТАВОЛЕН Модератором')],
  ['tester', staffBadge('tester.svg', 'Работает в ТАВОЛЕН Тестировщиком')],
  ['developer', staffBadge('developer.svg', 'Работает в ТАВОЛЕН Разработчиком')],
]);

/** Whether the status has a badge beside the name. */
export const isVisibleProfileStatus = (status: string): boolean => BADGES.has(status);

/** The badge of a status; empty if the status has none. */
export function profileStatusIconUrl(status: string): string {
  const badge = BADGES.get(status);
  return badge ? `${PROFILE_WEB_ORIGIN}/images/icons/${badge.icon}` : '';
}

export const profileStatusInfo = (status: string): ProfileStatusInfo | undefined => BADGES.get(status)?.info;
