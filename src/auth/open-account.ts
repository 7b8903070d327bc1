/** Opens what the phone has shown for another of its accounts, after a press outside the app. */

import { isAccountSwitchInProgress, listStoredAccounts } from '../core/account/stored-accounts';
import { isRefused, messageOf } from '../core/api/api-errors';
import { noteOutsidePress, watchTyping, watchWaiting } from '../core/api/press-answer';
import { checkServerReachable } from '../core/api/reachability';
import { isRecent } from '../core/is-recent';
import { nextChance } from '../core/on-return';
import { isScreenKeptAwake } from '../platform/keep-awake';
import { showInAppToast } from '../ui/layers/in-app-toast';
import { switchAccountAndOpen } from './switch-account';

/** After this time, a user who still does nothing is rather reading than waiting. */
const PATIENCE_MS = 60_000;

/**
 * Restarts the app with the account, or tells the user why this fails. A phone often wakes before its network does, so
 * the account is tried once more when the service can be reached. A user who goes on to something else meanwhile stays
 * there. Resolves with false if the account has not opened.
 */
export async function openAccount(accountId: string, path: string): Promise<boolean> {
  // A second press on the same notification must not end what the first has begun.
  if (isAccountSwitchInProgress()) return true;
  noteOutsidePress();
  const isWaiting = watchWaiting();
  const hasNotTyped = watchTyping();
  const startedAt = Date.now();
  const isAwaited = () => isWaiting() && isRecent(startedAt, PATIENCE_MS) && !isScreenKeptAwake();
  try {
    await switchAccountAndOpen(accountId, path, hasNotTyped);
    return false;
  } catch (error) {
    const isKnown = listStoredAccounts().some(({ id }) => id === accountId);
    if (isKnown && error instanceof Error && !isRefused(error.cause)) {
      tellFailure('Нет связи с сервером. Подождите немного: аккаунт откроется сам.');
      void openWhenReachable(accountId, path, isAwaited);
    } else tellFailure(messageOf(error, 'Попробуйте ещё раз'));
    return false;
  }
}

async function openWhenReachable(accountId: string, path: string, isAwaited: () => boolean): Promise<void> {
  do await nextChance();
  while (isAwaited() && !(await checkServerReachable(true)));
  if (!isAwaited()) return;
  await switchAccountAndOpen(accountId, path, isAwaited).catch((error: unknown) => {
    tellFailure(messageOf(error, 'Попробуйте ещё раз'));
  });
}

const tellFailure = (body: string) =>
  showInAppToast({ id: 'account-not-open', title: 'Другой аккаунт не открылся', body, tone: 'error' });
