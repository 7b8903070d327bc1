import { useMutation, useMutationState } from '@tanstack/react-query';
import { useLockStore } from '../../auth/lock/lock-store';
import { lossByLeaving } from '../../auth/loss-by-leaving';
import { isCurrentUserRecord, listOutbox } from '../../composer/sending/outbox';
import { listStoredAccounts } from '../../core/account/stored-accounts';
import { useChatStore } from '../../core/stores/chat-store';
import { getSignedInUserId } from '../../core/stores/signed-in-user';
import { confirmAction, tellUser } from '../../ui/layers/confirm-action';
import { hasStoredUploads } from '../../upload/stored-uploads';
import { signOut } from './leave-account';

const SIGN_OUT = ['sign-out'];
const QUESTION = 'Выйти из этого аккаунта на этом устройстве?';
const UNSENT = 'Неотправленные сообщения останутся здесь, и никто их не получит, пока вы не войдёте снова.';
const ONLY_HERE = 'Секретные сообщения, которые открываются здесь, не откроются на других ваших устройствах.';
const UNLOCKED = 'Код-пароль отключится. После входа его нужно задать снова.';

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

  /** The name tells the accounts of a phone apart. */
  const askToSignOut = async (accountId: string | null, name?: string): Promise<void> => {
    const isOwn = accountId === getSignedInUserId();
    const losses = isOwn
      ? [hasUnsentMessages() && UNSENT, hasSecretChats() && ONLY_HERE, lossByLeaving(), endsLock(accountId) && UNLOCKED]
      : [];
    const question = [QUESTION, ...losses].filter(Boolean).join(' ');
    if (!accountId || !(await confirmAction(question, 'Выйти', name))) return;
    mutate(accountId);
  };
  return { askToSignOut, isLeaving: (accountId: string | null): boolean => leavingIds.includes(accountId) };
}

/** Whether messages in any chat are on their way or have failed. */
const hasUnsentMessages = (): boolean => listOutbox().some(isCurrentUserRecord) || hasStoredUploads();

/** The device may be about to be given away, and their keys never leave it. */
const hasSecretChats = (): boolean => useChatStore.getState().chats.some(({ kind }) => kind === 'secret');

/** Whether the passcode ends with this account. On a phone, it goes on protecting the others. */
const endsLock = (accountId: string | null): boolean =>
  useLockStore.getState().enabled && listStoredAccounts().every(({ id }) => id === accountId);
