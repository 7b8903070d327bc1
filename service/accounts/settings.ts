import { PRIVACY_DEFAULTS, type PrivacyKey } from '../people/privacy.ts';
import { announceVisibility } from '../people/announce-user.ts';
import { badRequest } from '../http/api-error.ts';
import { isRecord } from '../http/read.ts';
import type { Service } from '../service.ts';

const AUDIENCES = ['everyone', 'contacts', 'friends', 'friends_and_contacts', 'nobody'];

/** The settings that all devices of a user share, and the user's privacy settings. */
export function registerSettings(service: Service): void {
  service.route('PUT /settings', ({ user, body, origin }) => {
    const { extendedSettings, ...blocks } = body;
    if (blocks.chatFolders !== undefined && !Array.isArray(blocks.chatFolders))
      throw badRequest('Неверный список папок');
    Object.assign(user.settings, blocks);
    if (isRecord(extendedSettings)) {
      // Merges the keys, so that a device that has not loaded its settings yet cannot delete the others.
      const stored = isRecord(user.settings.extendedSettings) ? user.settings.extendedSettings : {};
      user.settings.extendedSettings = { ...stored, ...extendedSettings };
    }
    if (blocks.chatFolders) service.hub.emit(user.id, 'folders:update', { folders: blocks.chatFolders }, origin);
    return { settings: user.settings };
  });

  service.route('PUT /privacy', ({ user, body }) => {
    for (const [key, audience] of Object.entries(body)) {
      if (!Object.hasOwn(PRIVACY_DEFAULTS, key)) continue;
      if (!AUDIENCES.includes(String(audience))) throw badRequest('Неверная настройка конфиденциальности');
      user.privacy[key as PrivacyKey] = String(audience);
    }
    if (Object.keys(body).some((key) => key.endsWith('Visibility'))) announceVisibility(service, user);
    return { privacy: { ...PRIVACY_DEFAULTS, ...user.privacy } };
  });
}
