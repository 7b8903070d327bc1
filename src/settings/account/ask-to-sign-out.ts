import { confirmAction, tellUser } from '../../ui/layers/confirm-action';
import { signOut } from './leave-account';

/** Signs an account out on this device after the user has confirmed it. */
export async function askToSignOut(accountId: string | null): Promise<void> {
  if (!accountId || !(await confirmAction('Выйти из этого аккаунта на этом устройстве?', 'Выйти'))) return;
  try {
    await signOut(accountId);
  } catch {
    await tellUser('Вы ещё не вышли', 'Сервис не ответил. Проверьте подключение и попробуйте ещё раз.');
  }
}
