/** What people change of their own record in the account section. */

import { readRefusalText } from '../../core/api/reply-body';
import { patchOwnProfile } from '../../core/api/save-settings';
import { asRecord } from '../../core/text/values';
import { changeOwnUser } from '../../profile/change-own-user';
import { changeProfileLogin } from '../../profile/profile-service-api';

export const EMOJI_STATUS_CHOICES: readonly string[] = [
  '',
  ...'❤️ 🔥 ⭐ 🎯 🚀 🦋 🌟 💎 🎸 🌺 🏆 🎭 🍀 ⚡ 🌈 🐉'.split(' '),
  ...'🦄 👑 💫 🌙 ☄️ 🎪 🎨 🔮 🌊 🦅 🎵 🧬 🏅 🎖️ 🌠 ✨'.split(' '),
];

/** Fields that have an editor of their own. The service calls the shown name "username". */
export type AccountField = 'username' | 'login';

interface AccountFieldEditor {
  label: string;
  hint?: string;
  /** Says what is wrong with a text. */
  check?: (text: string) => string | undefined;
  save: (text: string) => Promise<void>;
}

export const ACCOUNT_FIELD_EDITORS: Record<AccountField, AccountFieldEditor> = {
  username: {
    label: 'Отображаемое имя',
    save: (name) => changeOwnUser({ name }, () => patchOwnProfile({ username: name })),
  },
  login: {
    label: 'Логин',
    hint: 'Минимум 5 символов: латиница, цифры, _',
    check: (login) => (login.length < 5 ? 'Минимум 5 символов' : undefined),
    save: (login) => changeOwnUser({ username: login }, () => changeProfileLogin(login)),
  },
};

/** Saves a field; resolves with what went wrong, or nothing. */
export async function saveAccountField(field: AccountField, text: string): Promise<string | undefined> {
  const { check, save } = ACCOUNT_FIELD_EDITORS[field];
  const objection = check?.(text);
  if (objection) return objection;
  try {
    await save(text);
    return undefined;
  } catch (error) {
    return readRefusalText(asRecord(asRecord(error).response).data, ['message']) ?? 'Ошибка сохранения';
  }
}
