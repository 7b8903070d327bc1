/** Opens what the phone has shown for another of its accounts, after a press outside the app. */

import { isAccountSwitchInProgress, listStoredAccounts } from '../core/account/stored-accounts';
import { isRefused, messageOf } from '../core/api/api-errors';
import { checkServerReachable } from '../core/api/reachability';
import { isRecent } from '../core/is-recent';
import { nextChance } from '../core/on-return';
import { beginOpening, endOpening } from '../core/opening';
import { isScreenKeptAwake } from '../platform/browser/keep-awake';
import { showInAppToast, withdrawInAppToast } from '../ui/layers/in-app-toast';
import { switchAccountAndOpen } from './switch-account';

/** After this time, the user has to learn what the press does. Otherwise they would answer in the account on screen. */
const SILENCE_MS = 1000;
/** After this time, a user who still does nothing is rather reading than waiting. */
const PATIENCE_MS = 60_000;

interface Wish {
  accountId: string;
  path: string;
  opening: AbortController;
}

/** What the user has pressed last outside the app, for another account. */
let wish: Wish;

/**
 * Restarts the app with the account, or tells the user why this fails. A phone often wakes before its network does, so
 * the account is tried once more when the service can be reached. A user who goes on to something else meanwhile stays
 * there. Resolves with false if the account has not opened.
 */
export async function openAccount(accountId: string, path: string): Promise<boolean> {
  endOpening();
  // A press on this page does not end it: the page is about to go, and a call may be waiting for its answer.
  wish = { accountId, path, opening: beginOpening({ takesKeys: false }) };
  // The attempt that is under way opens what was pressed last.
  if (isAccountSwitchInProgress()) return true;
  const startedAt = Date.now();
  const isWanted = () => !wish.opening.signal.aborted;
  const findPath = () => (isWanted() && wish.accountId === accountId ? wish.path : null);
  const notice = setTimeout(tellSlowness, SILENCE_MS);
  const failure = await switchAccountAndOpen(accountId, findPath).catch((error: Error) => error);
  clearTimeout(notice);

  if (!failure || !isWanted()) hideNotice();
  if (!isWanted()) return false;
  // Of several other accounts, the user may have pressed one after another.
  if (wish.accountId !== accountId) return openAccount(wish.accountId, wish.path);
  endOpening();
  const isKnown = listStoredAccounts().some(({ id }) => id === accountId);
  if (failure && isKnown && !isRefused(failure.cause)) {
    tellFailure('Нет связи с сервером. Подождите немного: аккаунт откроется сам.');
    // From now on, a press on this page ends it, too.
    const opening = beginOpening();
    wish.opening = opening;
    const isAwaited = () => isRecent(startedAt, PATIENCE_MS) && !isScreenKeptAwake();
    void openWhenReachable(accountId, () => (isAwaited() ? findPath() : null)).finally(() => opening.abort());
  } else if (failure) tellFailure(messageOf(failure, 'Попробуйте ещё раз'));
  return false;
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
const hideNotice = () => withdrawInAppToast(TOAST);

const tellFailure = (body: string) =>
  showInAppToast({ id: TOAST, title: 'Другой аккаунт не открылся', body, tone: 'error' });
