import { useMutation, useMutationState } from '@tanstack/react-query';
import { lossByLeaving } from '../../auth/loss-by-leaving';
import { getSignedInUserId } from '../../core/stores/signed-in-user';
import { confirmAction, tellUser } from '../../ui/layers/confirm-action';
import { signOut } from './leave-account';

const SIGN_OUT = ['sign-out'];
const QUESTION = 'Выйти из этого аккаунта на этом устройстве?';

/** Signs accounts out on this device, after the user has confirmed it. */
export function useSignOut() {
  const { mutate } = useMutation({
    mutationKey: SIGN_OUT,
    mutationFn: signOut,
    onError: () => void tellUser('Вы ещё не вышли', 'Сервер не ответил. Проверьте подключение и попробуйте ещё раз.'),
  });
  // The user may have left the page and come back meanwhile.
  const leavingIds = useMutationState({
    filters: { mutationKey: SIGN_OUT, status: 'pending' },
    select: ({ state }) => state.variables,
  });

  const askToSignOut = async (accountId: string | null): Promise<void> => {
    const loss = accountId === getSignedInUserId() && lossByLeaving();
    if (!accountId || !(await confirmAction(loss ? `${QUESTION} ${loss}` : QUESTION, 'Выйти'))) return;
    mutate(accountId);
  };
  return { askToSignOut, isLeaving: (accountId: string | null): boolean => leavingIds.includes(accountId) };
}
