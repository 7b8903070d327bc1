/** Registers the phone's push token for every account that the device remembers. */

import { getAuthToken, removeStoredAccount } from '../../core/account/auth-token';
import { getActiveAccountId, getStoredAccountAuthToken, listStoredAccounts } from '../../core/account/stored-accounts';
import { errorStatus } from '../../core/api/api-errors';
import { getSignedInUserId } from '../../core/stores/signed-in-user';
import { isAndroidApp } from '../../platform/app-kind';
import { pause } from '../../platform/browser/pause';
import { configureNativePushRegistration } from '../../platform/phone/push';
import { postPushTokenForAccount, type PushTokenRegistration, savePushToken } from './push-tokens-api';

const FIRST_PAUSE_MS = 2000;
const TRIES = 3;
/** Stands for the account in use while its id is unknown. */
const UNNAMED = 'active';

interface PushAccount {
  accountId: string;
  /** The session token of the account. */
  token: string;
  active: boolean;
}

/**
 * Registers a push token. `strict` fails when any account could not be registered. Otherwise the next refresh tries
 * again.
 */
export async function saveNativePushToken(registration: PushTokenRegistration, strict = false): Promise<void> {
  if (!registration.token) return;
  const accounts = await collectPushAccounts();
  if (isAndroidApp() && (await leaveToShell(registration, accounts, strict))) return;
  try {
    if (accounts.length > 0) await registerAll(registration, accounts);
    else await registerSignedInUser(registration);
  } catch (error) {
    if (strict) throw error;
    console.warn('[push] the token is not registered', error);
  }
}

/** Lets the shell register the token, if it can. The shell keeps the registration current while no page is open. */
async function leaveToShell(
  { deviceId, token }: PushTokenRegistration,
  accounts: PushAccount[],
  strict: boolean,
): Promise<boolean> {
  let result: { registered: boolean } | null;
  try {
    result = await configureNativePushRegistration({ deviceId, token, accounts });
  } catch (error) {
    if (strict) throw error;
    return false;
  }
  if (strict && result && !result.registered) {
    throw new Error('Не удалось зарегистрировать push. Повтор запланирован в фоне.');
  }
  return result !== null;
}

/** The account in use comes first. Accounts that share a session count once. */
async function collectPushAccounts(): Promise<PushAccount[]> {
  const activeId = getActiveAccountId();
  const accounts = new Map<string, PushAccount>();
  const current = await getAuthToken();
  if (current) {
    accounts.set(current, { accountId: activeId ?? getSignedInUserId() ?? UNNAMED, token: current, active: true });
  }
  for (const { id } of listStoredAccounts()) {
    const token = await getStoredAccountAuthToken(id).catch(() => null);
    if (token && !accounts.has(token)) accounts.set(token, { accountId: id, token, active: id === activeId });
  }
  return [...accounts.values()];
}

function registerSignedInUser(registration: PushTokenRegistration): Promise<void> {
  const userId = registration.userId ?? getSignedInUserId() ?? undefined;
  return tryRepeatedly(() => savePushToken({ ...registration, userId }));
}

async function registerAll(registration: PushTokenRegistration, accounts: PushAccount[]): Promise<void> {
  let failures = 0;
  for (const account of accounts) {
    try {
      await registerPushTokenForAccount(registration, account);
    } catch (error) {
      failures += 1;
      console.warn('[push] an account is not registered', error);
    }
  }
  if (failures === 0) return;
  throw new Error(
    'Не удалось зарегистрировать входящие уведомления для всех аккаунтов. Проверьте соединение и повторите.',
  );
}

async function registerPushTokenForAccount(registration: PushTokenRegistration, account: PushAccount): Promise<void> {
  const { accountId, token, active } = account;
  const isGone = (error: unknown) => !active && accountId !== UNNAMED && [401, 403].includes(errorStatus(error) ?? 0);
  try {
    await tryRepeatedly(() => postPushTokenForAccount(registration, token), isGone);
  } catch (error) {
    // The session of this account was ended elsewhere. The account in use is signed out by other code.
    if (isGone(error)) await removeStoredAccount(accountId).catch(() => {});
    throw error;
  }
}

async function tryRepeatedly(run: () => Promise<void>, isFinal: (error: unknown) => boolean = () => false) {
  for (let attempt = 1; ; attempt += 1) {
    try {
      return await run();
    } catch (error) {
      if (attempt === TRIES || isFinal(error)) throw error;
      await pause(FIRST_PAUSE_MS * attempt);
    }
  }
}
