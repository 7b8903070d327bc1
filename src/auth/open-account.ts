/** Opens what the phone has shown for another of its accounts, after a press outside the app. */

import { isAccountSwitchInProgress, listStoredAccounts } from '../core/account/stored-accounts';
import { isRefused, messageOf } from '../core/api/api-errors';
import { noteOutsidePress, watchTyping, watchWaiting } from '../core/api/press-answer';
import { checkServerReachable } from '../core/api/reachability';
import { isRecent } from '../core/is-recent';
import { nextChance } from '../core/on-return';
import { isScreenKeptAwake } from '../platform/keep-awake';
import { hideInAppToast, showInAppToast, useInAppToasts } from '../ui/layers/in-app-toast';
import { useLockStore } from './lock/lock-store';
import { switchAccountAndOpen } from './switch-account';

/** After this time, the user has to learn what the press does. Otherwise they would answer in the account on screen. */
const SILENCE_MS = 1000;
/** After this time, a user who still does nothing is rather reading than waiting. */
const PATIENCE_MS = 60_000;

/** What the user has pressed last outside the app. Null if it belongs to the account in use. */
let wanted: { accountId: string; path: string } | null = null;

/** To be called when the user presses something of the account in use. No other one may open after that. */
export const stayInAccount = (): void => void (wanted = null);

let isWaiting = () => false;

/** Presses on the lock do not mean that the user has gone on to something else. */
const watchUser = () => {
  isWaiting = useLockStore.getState().locked ? () => true : watchWaiting();
};
useLockStore.subscribe(() => isWaiting() && watchUser());

/**
 * Restarts the app with the account, or tells the user why this fails. A phone often wakes before its network does, so
 * the account is tried once more when the service can be reached. A user who goes on to something else meanwhile stays
 * there. Resolves with false if the account has not opened.
 */
export async function openAccount(accountId: string, path: string): Promise<boolean> {
  wanted = { accountId, path };
  // The attempt that is under way opens what was pressed last.
  if (isAccountSwitchInProgress()) return true;
  noteOutsidePress();
  watchUser();
  const hasNotTyped = watchTyping();
  const startedAt = Date.now();
  const findPath = () => (wanted?.accountId === accountId ? wanted.path : null);
  const findAwaitedPath = () =>
    isWaiting() && isRecent(startedAt, PATIENCE_MS) && !isScreenKeptAwake() ? findPath() : null;
  const notice = setTimeout(tellSlowness, SILENCE_MS);
  try {
    await switchAccountAndOpen(accountId, () => (hasNotTyped() ? findPath() : null));
    hideNotice();
    // Of several other accounts, the user may have pressed one after another.
    return wanted !== null && findPath() === null ? openAccount(wanted.accountId, wanted.path) : false;
  } catch (error) {
    const isKnown = listStoredAccounts().some(({ id }) => id === accountId);
    if (isKnown && error instanceof Error && !isRefused(error.cause)) {
      tellFailure('Нет связи с сервером. Подождите немного: аккаунт откроется сам.');
      void openWhenReachable(accountId, findAwaitedPath);
    } else tellFailure(messageOf(error, 'Попробуйте ещё раз'));
    return false;
  } finally {
    clearTimeout(notice);
  }
}

async function openWhenReachable(accountId: string, findPath: () => string | null): Promise<void> {
  do await nextChance();
  while (findPath() !== null && !(await checkServerReachable(true)));
  if (findPath() === null) return;
  await switchAccountAndOpen(accountId, findPath).catch((error: unknown) => {
    tellFailure(messageOf(error, 'Попробуйте ещё раз'));
  });
}

const TOAST = 'account-not-open';

const tellSlowness = () =>
  showInAppToast({
    id: TOAST,
    title: 'Открываем другой аккаунт',
    body: 'Сервер отвечает медленно. Подождите немного.',
  });

/** The user stays in the account on screen. */
const hideNotice = () => {
  for (const toast of useInAppToasts.getState().toasts) if (toast.id === TOAST) hideInAppToast(toast);
};

const tellFailure = (body: string) =>
  showInAppToast({ id: TOAST, title: 'Другой аккаунт не открылся', body, tone: 'error' });
