/*
 * Registers the calls with which a signed-in user changes parts of their own row. They all go
 * through one wrapper that reads the form, runs the change on the live row and answers `{ ok: true
 * }`. A change refuses bad input by throwing, so that answer is sent only after it has finished.
 * Avatar, texts and login are also announced once the row has its new value.
 */
import { join } from 'node:path';
import { announceUser } from './announce-user.ts';
import { claimHandle } from './claim-handle.ts';
import { badRequest } from '../http/api-error.ts';
import { type Form, withForm } from '../http/form.ts';
import { dropUnusedMedia, findMedia, mediaUrl, storeMedia } from '../media/media-store.ts';
import type { Call, Service } from '../service.ts';
import type { UserRow } from '../state/records.ts';

/**
 * Form field names on the left, keys of `user.social` on the right. The public profile reads the
 * right-hand keys.
 */
const SOCIAL_LINKS = {
  tg: 'telegram',
  vk: 'vk',
  email: 'email',
  site: 'website',
  setka: 'setka',
  phone: 'phone',
} as const;
const WEB_LINKS = ['tg', 'vk', 'site', 'setka'];
const MIN_PASSWORD = 7;

/** Changes of the user's own profile. Each part has its own call. */
export function registerProfileEdit(service: Service): void {
  const edit = (part: string, change: (user: UserRow, form: Form) => void | Promise<void>) => {
    const handle = ({ user, request }: Call) =>
      withForm(request, join(service.filesDir, 'forms'), async (form) => {
        // Awaited because some changes store files. A rejected change must reach the error handler
        // instead of being answered with ok.
        await change(user, form);
        return { ok: true };
      });
    service.route(`POST /edit/${part}`, handle, { base: 'profile' });
  };

  edit('avatar', async (user, { files: [file] }) => {
    if (!file || !/^image\/(png|webp|jpeg)$/.test(file.mime)) throw badRequest('Выберите фото: PNG, JPEG или WebP');
    // Looked up before the assignment below, because afterwards `user.avatar` points to the new
    // picture.
    const old = findMedia(service, user.avatar ?? '');
    const media = { ownerId: user.id, name: file.name, mime: file.mime, kind: 'photo' };
    user.avatar = mediaUrl(await storeMedia(service, { move: file.path }, media));
    await dropUnusedMedia(service, [old]);
    announceUser(service, user, 'avatar');
  });

  edit('gender', (user, { fields: { gender = '' } }) => {
    if (!['', 'male', 'female'].includes(gender)) throw badRequest('Неверное значение');
    user.gender = gender;
  });

  edit('info', (user, { fields: { short, long } }) => {
    // A missing field keeps the stored text, while an empty one clears it.
    if (short !== undefined) user.about = short.trim().slice(0, 500);
    if (long !== undefined) user.aboutLong = long.trim().slice(0, 20_000);
    announceUser(service, user, 'bio');
  });

  edit('socialNetwork', (user, { fields }) => {
    // Works on a copy. If `tg` is fine but `vk` is not a link, the throw leaves the stored links
    // as they were.
    const social = { ...user.social };
    for (const [field, name] of Object.entries(SOCIAL_LINKS)) {
      const value = fields[field]?.trim();
      if (value === undefined) continue;
      if (value && WEB_LINKS.includes(field) && !isWebLink(value))
        throw badRequest('Ссылка должна начинаться с https://');
      social[name] = value.slice(0, 500);
    }
    user.social = social;
  });

  // The local identity page needs no password, so none is stored.
  edit('password', (_user, { fields: { new_value = '' } }) => {
    if (new_value.length < MIN_PASSWORD) throw badRequest(`Не меньше ${MIN_PASSWORD} знаков`);
  });

  edit('personalization', async (user, { fields: { type, value = '' }, files: [file] }) => {
    const old = findMedia(service, user.personalization?.value ?? '');
    // Three inputs pass: a colour such as `#fff`, an uploaded picture, or type `img` with the
    // value that is already stored. The last one falls through all branches and changes nothing.
    if (type === 'color' && /^#[\da-f]{3,8}$|^rgba?\([\d\s.,%]+\)$/i.test(value)) {
      user.personalization = { type, value };
    } else if (type === 'img' && file?.mime.startsWith('image/')) {
      const media = { ownerId: user.id, name: file.name, mime: file.mime, kind: 'photo' };
      user.personalization = { type, value: mediaUrl(await storeMedia(service, { move: file.path }, media)) };
    } else if (type !== 'img' || !value || value !== user.personalization?.value) {
      throw badRequest('Выберите цвет или картинку');
    }
    await dropUnusedMedia(service, [old]);
  });

  edit('comment', (user, { fields: { text = '' } }) => {
    user.comment = { text: text.trim().slice(0, 2000), status: 'private' };
  });

  edit('permissions', (user, { fields }) => {
    for (const name of ['mailing', 'message', 'time', 'visible']) {
      const value = fields[name];
      if (value === undefined) continue;
      if (value !== 'all' && value !== 'none') throw badRequest('Неверное значение');
      // Builds a new object, so names that were not sent keep their values and a row without
      // permissions works too. With `visible` set to `none`, others get only the statuses and
      // friend count on the public page.
      user.permissions = { ...user.permissions, [name]: value };
    }
  });

  edit('login', (user, { fields: { login = '' } }) => {
    if (login.trim().length < 5) throw badRequest('Не меньше 5 знаков');
    user.login = claimHandle(service, login, { kind: 'user', id: user.id });
    announceUser(service, user, 'login');
  });
}

/**
 * `canParse` comes first because `new URL` throws on text without a scheme. `protocol` includes
 * the colon, so the pattern does too.
 */
const isWebLink = (text: string) => URL.canParse(text) && /^https?:$/.test(new URL(text).protocol);
