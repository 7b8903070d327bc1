/** The fields of their own profile that users edit in the account section. */

import { saves } from '../../core/api/save-over';
import { patchOwnProfile } from '../../core/api/save-settings';
import { changeOwnUser } from '../../profile/change-own-user';
import { changeProfileLogin } from '../../profile/profile-service-api';

export const EMOJI_STATUS_CHOICES: readonly string[] = [
  '',
  ...'❤️ 🔥 ⭐ 🎯 🚀 🦋 🌟 💎 🎸 🌺 🏆 🎭 🍀 ⚡ 🌈 🐉'.split(' '),
  ...'🦄 👑 💫 🌙 ☄️ 🎪 🎨 🔮 🌊 🦅 🎵 🧬 🏅 🎖️ 🌠 ✨'.split(' '),
];

/** Fields with their own editor. The service calls the display name "username". */
export type AccountField = 'username' | 'login';

interface AccountFieldEditor {
  label: string;
  hint?: string;
  /** Returns what is wrong with a text. */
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

/** Fails with a message for the user when the text is wrong or refused. */
export async function saveAccountField(field: AccountField, text: string): Promise<void> {
  const { check, save } = ACCOUNT_FIELD_EDITORS[field];
  const objection = check?.(text);
  if (objection) throw new Error(objection);
  await saves.take([field], () => save(text));
}
