import { useMutation, useMutationState } from '@tanstack/react-query';
import { getSignedInUserId } from '../../core/stores/signed-in-user';
import { hasUnstoredWork } from '../../platform/page-hold';
import { confirmAction, tellUser } from '../../ui/layers/confirm-action';
import { signOut } from './leave-account';

const SIGN_OUT = ['sign-out'];
const QUESTION = 'Выйти из этого аккаунта на этом устройстве?';
/** For questions before this page ends, if `hasUnstoredWork()`. */
export const LOSS = 'Неопубликованная история, запись или выбранные файлы пропадут.';

/** Signs accounts out on this device, after the user has confirmed it. */
export function useSignOut() {
  const { mutate } = useMutation({
    mutationKey: SIGN_OUT,
    mutationFn: signOut,
    onError: () => void tellUser('Вы ещё не вышли', 'Сервис не ответил. Проверьте подключение и попробуйте ещё раз.'),
  });
  // The user may have left the page and come back meanwhile.
  const leavingIds = useMutationState({
    filters: { mutationKey: SIGN_OUT, status: 'pending' },
    select: ({ state }) => state.variables,
  });

  const askToSignOut = async (accountId: string | null): Promise<void> => {
    const isLossy = accountId === getSignedInUserId() && hasUnstoredWork();
    if (!accountId || !(await confirmAction(isLossy ? `${QUESTION} ${LOSS}` : QUESTION, 'Выйти'))) return;
    mutate(accountId);
  };
  return { askToSignOut, isLeaving: (accountId: string | null): boolean => leavingIds.includes(accountId) };
}
