/*
 * Shows the stored user until the button loads the profile, which then takes its place in the
 * text. The same text, already passed through describeWithoutSecrets, is shown and copied, so both
 * stay equal.
 */
import { useMutation } from '@tanstack/react-query';
import { useAuthStore } from '../core/stores/auth-store';
import { describeWithoutSecrets } from '../core/text/redact';
import { Btn } from '../ui/controls/Btn';
import { JsonText } from '../ui/controls/JsonText';
import { Card } from '../ui/controls/Card';
import { useCopying } from '../ui/hooks/use-copying';
import { fetchSignInProfile } from './dev-api';
import styles from './Devtools.module.css';

const COPIED_MS = 2000;

/** Shows the user record of the sign-in service beside the record that the app made from it. */
export function ApiProfilePanel() {
  const user = useAuthStore((state) => state.user);
  const [isCopied, copy] = useCopying(COPIED_MS);
  const loading = useMutation({
    // A failure becomes ordinary data, so the message appears in the text field like a profile.
    // The data is then no longer undefined, and the button offers to refresh.
    mutationFn: () => fetchSignInProfile().catch(() => ({ error: 'Не удалось загрузить' })),
  });
  const { data, isPending, mutate } = loading;
  // The line with the id below still reads the stored user after a profile was loaded.
  const text = describeWithoutSecrets(data ?? user);
  const action = data === undefined ? 'Загрузить API-профиль' : 'Обновить';
  return (
    <Card>
      <div className={styles.bar}>
        <Btn size="sm" variant="secondary" disabled={isPending} onClick={() => mutate()}>
          {isPending ? 'Загрузка…' : action}
        </Btn>
        {Boolean(data ?? user) && (
          <Btn size="sm" variant="soft" onClick={() => copy(text)}>
            {isCopied ? '✓ Скопировано' : 'Копировать'}
          </Btn>
        )}
      </div>
      <p className={styles.empty}>Локальный (store): id={user?.id}</p>
      <JsonText>{text}</JsonText>
    </Card>
  );
}
