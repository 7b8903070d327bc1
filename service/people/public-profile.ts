/*
 * Answers a signed-in viewer's request for someone's public page, at one of two levels of detail.
 * Statuses and the friend count go to every viewer. The rest is held back if the owner has turned
 * visibility off or blocked the viewer.
 */
import { hasBlocked } from './blocks.ts';
import { friendIdsOf } from './friendships.ts';
import { admits } from './privacy.ts';
import { notFound } from '../http/api-error.ts';
import { requireId } from '../http/read.ts';
import type { Service } from '../service.ts';

/** The parts of a profile that the user's public page shows. */
export function registerPublicProfile(service: Service): void {
  service.route(
    'GET /get/user/:userId',
    ({ user: viewer, params }) => {
      const user = service.users.get(requireId(params.userId));
      if (!user) throw notFound('Такого человека нет');
      const open = { statuses: user.statuses, friend_count: friendIdsOf(service, user.id).length };
      const isHidden = user.permissions?.visible === 'none' || hasBlocked(service, user.id, viewer.id);
      // Owners still get their full page when they have hidden it from others.
      if (isHidden && viewer.id !== user.id) return open;
      const social = user.social ?? {};
      // Absent or withheld texts become empty strings, so the full answer has the same `info` and
      // `social` keys for every user.
      return {
        ...open,
        personalization: user.personalization,
        info: { short: admits(service, user, 'aboutVisibility', viewer) ? (user.about ?? '') : '' },
        social: {
          public_tg: social.telegram ?? '',
          public_vk: social.vk ?? '',
          public_email: social.email ?? '',
          public_phone: social.phone ?? '',
          public_site: social.website ?? '',
          public_setka: social.setka ?? '',
        },
      };
    },
    { base: 'profile' },
  );
}
