/**
 * The passcode of this device. The secure store keeps a salted digest. Local storage keeps the values that are needed
 * before the first frame or after a restart.
 */

import { isRecent } from '../../core/is-recent';
import { readLocalValue, readTabValue, storeLocalValue, storeTabValue } from '../../platform/browser/local-storage';
import { loadSecureStorage } from '../../platform/phone/secure-store';
import { bytesToHex, sha256Hex } from '../sha256';

const RECORD_KEY = 'chat-app-lock';
export const ENABLED_KEY = 'chat-lock-enabled';
const BIOMETRIC_KEY = 'chat-lock-biometric-enabled';
const DELAY_KEY = 'chat-lock-after';
const LAST_ACTIVE_KEY = 'chat-lock-last-active';
const ATTEMPTS_KEY = 'chat-lock-attempts';
const LOCKOUT_END_KEY = 'chat-lock-until';
const PASS_KEY = 'chat-lock-pass';
const PASS_TIME_MS = 10_000;

const SECOND = 1000;
const MINUTE = 60 * SECOND;
const HOUR = 60 * MINUTE;

/** How long the lock accepts no code after this number of wrong ones. The first matching row counts. */
const PASSCODE_LOCKOUT_STEPS = [
  { attempts: 71, lockoutMs: 6 * HOUR },
  { attempts: 51, lockoutMs: 3 * HOUR },
  { attempts: 21, lockoutMs: HOUR },
  { attempts: 20, lockoutMs: 10 * MINUTE },
  { attempts: 15, lockoutMs: 5 * MINUTE },
  { attempts: 10, lockoutMs: MINUTE },
  { attempts: 5, lockoutMs: 30 * SECOND },
  { attempts: 3, lockoutMs: 15 * SECOND },
] as const;

interface LockRecord {
  salt: string;
  hash: string;
  /** How long the app may stay unused or in the background before it locks. */
  lockAfterMs: number;
}

/** Switches the lock on or changes its code. Fails if the device cannot store all that the next start needs. */
export async function setPasscode(code: string, lockAfterMs = 0): Promise<void> {
  const salt = bytesToHex(crypto.getRandomValues(new Uint8Array(16)));
  await writeLockRecord({ salt, hash: await hashPasscode(salt, code), lockAfterMs });
  if (!storeLocalValue(ENABLED_KEY, '1')) {
    await disablePasscode();
    throw new Error('Local storage is full');
  }
  storeLocalValue(DELAY_KEY, String(lockAfterMs));
  markAppActiveSync();
}

export async function verifyPasscode(code: string): Promise<boolean> {
  const record = await readLockRecord();
  return record !== null && (await hashPasscode(record.salt, code)) === record.hash;
}

/** Switches the lock off. The number of wrong codes stays, so that a new passcode does not end a lockout. */
export async function disablePasscode(): Promise<void> {
  try {
    await (await loadSecureStorage()).remove(RECORD_KEY);
  } catch {
    // Without the values below, the stored record has no effect.
  }
  for (const key of [ENABLED_KEY, BIOMETRIC_KEY, DELAY_KEY, LAST_ACTIVE_KEY]) storeLocalValue(key, null);
}

export async function setLockAfter(lockAfterMs: number): Promise<void> {
  const record = await readLockRecord();
  if (!record) return;
  await writeLockRecord({ ...record, lockAfterMs });
  storeLocalValue(DELAY_KEY, String(lockAfterMs));
  markAppActiveSync();
}

export async function getLockConfig(): Promise<{ enabled: boolean; lockAfterMs: number }> {
  const record = await readLockRecord();
  storeLocalValue(DELAY_KEY, record && String(record.lockAfterMs));
  return { enabled: record !== null, lockAfterMs: record?.lockAfterMs ?? 0 };
}

export const isLockEnabledSync = (): boolean => readLocalValue(ENABLED_KEY) === '1';

/** Whether the app starts locked. It does not if it was used within the delay, or has just restarted by itself. */
export function shouldLockOnColdStartSync(): boolean {
  const passAt = readTabValue(PASS_KEY);
  storeTabValue(PASS_KEY, null);
  if (!isLockEnabledSync() || (passAt !== null && isRecent(Number(passAt), PASS_TIME_MS))) return false;
  return !isRecent(readNumber(LAST_ACTIVE_KEY), getLockDelaySync());
}

/** Keeps the next start unlocked, once and only if it comes at once. */
export const passNextStart = (): void => void storeTabValue(PASS_KEY, String(Date.now()));

/** How long the app may stay unused. With 0, the app locks as soon as the user leaves it. */
export const getLockDelaySync = (): number => Math.max(0, readNumber(DELAY_KEY));

export const markAppActiveSync = (): void => void storeLocalValue(LAST_ACTIVE_KEY, String(Date.now()));

/** Makes the next start locked, even if it comes very soon. */
export const forgetAppActiveSync = (): void => void storeLocalValue(LAST_ACTIVE_KEY, null);

export const isBiometricUnlockEnabledSync = (): boolean => readLocalValue(BIOMETRIC_KEY) === '1';

export const setBiometricUnlockEnabledSync = (isOn: boolean): void =>
  void storeLocalValue(BIOMETRIC_KEY, isOn ? '1' : null);

/** Counts a wrong code. Returns the time until the next attempt in milliseconds, or 0. */
export function registerFailedPasscode(): number {
  const attempts = readNumber(ATTEMPTS_KEY) + 1;
  storeLocalValue(ATTEMPTS_KEY, String(attempts));
  const lockoutMs = lockoutAfter(attempts);
  if (lockoutMs > 0) endLockoutIn(lockoutMs);
  return lockoutMs;
}

export function clearFailedPasscode(): void {
  storeLocalValue(ATTEMPTS_KEY, null);
  storeLocalValue(LOCKOUT_END_KEY, null);
}

export function getPasscodeLockoutRemaining(): number {
  const remaining = Math.max(0, readNumber(LOCKOUT_END_KEY) - Date.now());
  const longest = lockoutAfter(readNumber(ATTEMPTS_KEY));
  if (remaining <= longest) return remaining;
  // The clock was set back. The lockout must not become longer than intended.
  endLockoutIn(longest);
  return longest;
}

const lockoutAfter = (attempts: number): number =>
  PASSCODE_LOCKOUT_STEPS.find((step) => attempts >= step.attempts)?.lockoutMs ?? 0;

const endLockoutIn = (ms: number): void => void storeLocalValue(LOCKOUT_END_KEY, String(Date.now() + ms));

const hashPasscode = (salt: string, code: string): Promise<string> => sha256Hex(`${salt}:${code}`);

/** The stored digest. Null if there is none or it cannot be read. */
async function readLockRecord(): Promise<LockRecord | null> {
  try {
    const text = await (await loadSecureStorage()).get(RECORD_KEY);
    const { salt, hash, lockAfterMs } = JSON.parse(text ?? '{}') as Partial<LockRecord>;
    return salt && hash ? { salt, hash, lockAfterMs: Number(lockAfterMs) || 0 } : null;
  } catch {
    return null; // A damaged record or a closed store counts as no passcode.
  }
}

async function writeLockRecord(record: LockRecord): Promise<void> {
  await (await loadSecureStorage()).set(RECORD_KEY, JSON.stringify(record));
}

const readNumber = (key: string): number => Number(readLocalValue(key)) || 0;
