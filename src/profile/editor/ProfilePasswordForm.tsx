/*
 * Holds the typed password in local state and sends it through the `save` function it receives.
 * The typed string also identifies the save: `isSaving(password)` compares against it, so the
 * button locks only for the text being sent and is free again once the user types a different one
 * that is long enough. A successful save empties the field.
 */
import { useState } from 'react';
import { Btn } from '../../ui/controls/Btn';
import { CardForm } from '../../ui/controls/Card';
import { Input } from '../../ui/controls/Input';
import { useUnsavedForm } from '../../ui/layers/covers';
import { changeOwnUser } from '../change-own-user';
import { postProfileForm } from '../profile-service-api';
import type { ProfileFormProps } from './ProfileAppearanceForm';
import styles from './Editor.module.css';

/**
 * The explanation in the form spells out this number, so the two have to change together.
 */
const MIN_LENGTH = 7;

/** Sets a new password for the account. */
export function ProfilePasswordForm({ isSaving, save }: ProfileFormProps) {
  const [password, setPassword] = useState('');
  useUnsavedForm(password !== '' && !isSaving(password));
  const isReady = password.length >= MIN_LENGTH && !isSaving(password);

  const handleSave = async () => {
    if (!isReady) return;
    const isSaved = await save(async () => {
      await changeOwnUser({}, () => postProfileForm('/edit/password', { new_value: password }));
      return 'Пароль обновлён';
    }, password);
    // Typing may go on during the request. If "abcdefg" was sent and the field now holds
    // "abcdefgh", the longer text stays.
    if (isSaved) setPassword((typed) => (typed === password ? '' : typed));
  };

  return (
    <CardForm onSubmit={() => void handleSave()}>
      <div className={styles.explanation}>
        <b>Пароль аккаунта</b>
        <p>Минимум 7 символов. После изменения используйте новый пароль при следующем входе.</p>
        <p>Чтобы выйти на других устройствах, завершите их сеансы в разделе «Устройства».</p>
      </div>
      <Input
        type="password"
        label="Новый пароль"
        autoComplete="new-password"
        value={password}
        onChange={(event) => setPassword(event.target.value)}
      />
      <Btn type="submit" disabled={!isReady}>
        Сменить пароль
      </Btn>
    </CardForm>
  );
}
