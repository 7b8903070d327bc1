/*
 * Stores shared settings and privacy choices on the user's row and announces the changes that
 * concern others. Settings are merged block by block, while privacy values must come from a fixed
 * list.
 */
import { PRIVACY_DEFAULTS, type PrivacyKey } from '../people/privacy.ts';
import { announceVisibility } from '../people/announce-user.ts';
import { badRequest } from '../http/api-error.ts';
import type { Service } from '../service.ts';

const AUDIENCES = ['everyone', 'contacts', 'friends', 'friends_and_contacts', 'nobody'];

/** The settings that all devices of a user share, and the user's privacy settings. */
export function registerSettings(service: Service): void {
  service.route('PUT /settings', ({ user, body, origin }) => {
    const { chatFolders } = body;
    if (chatFolders !== undefined && !Array.isArray(chatFolders)) throw badRequest('Неверный список папок');
    // Each block is stored as it is sent.
    Object.assign(user.settings, body);
    // An empty list is truthy, so removing the last folder is announced too. `origin` keeps the
    // event away from the device that made the change.
    if (chatFolders) service.hub.emit(user.id, 'folders:update', { folders: chatFolders }, origin);
    return { settings: user.settings };
  });

  service.route('PUT /privacy', ({ user, body }) => {
    for (const [key, audience] of Object.entries(body)) {
      // Unknown keys are skipped without an error. `hasOwn` also keeps out inherited names such as
      // "toString".
      if (!Object.hasOwn(PRIVACY_DEFAULTS, key)) continue;
      if (!AUDIENCES.includes(String(audience))) throw badRequest('Неверная настройка конфиденциальности');
      user.privacy[key as PrivacyKey] = String(audience);
    }
    if (Object.keys(body).some((key) => key.endsWith('Visibility'))) announceVisibility(service, user);
    // Stored choices come last, so they win over the defaults.
    return { privacy: { ...PRIVACY_DEFAULTS, ...user.privacy } };
  });
}
