import { readLocalValue } from '../platform/browser/local-storage';

/** A change of this key tells all pages of a browser that another user has signed in. */
export const LAST_ACCOUNT_KEY = 'chat:last-account-id';

/** The owner of the chats in this device's cache. Stays after a sign-out. */
export const getLastAccountId = (): string | null => readLocalValue(LAST_ACCOUNT_KEY);
