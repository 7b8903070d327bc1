import { OFFICIAL_LOGINS } from '../../config';
import { toTrimmedString } from '../text/values';

/** The login in the form for comparisons: without "@", in lower case. */
export const normalizeLogin = (login: unknown): string => toTrimmedString(login).replace(/^@+/, '').toLowerCase();

/** Whether a normalized login contains an official word. The service gives such logins only to its own accounts. */
export const isOfficialLogin = (login: string): boolean => OFFICIAL_LOGINS.some((word) => login.includes(word));

/** Whether a login or user id belongs to the service itself. The user with the id 1 is the service. */
export const isOfficialAccount = (login: unknown, userId?: unknown): boolean =>
  Number(toTrimmedString(userId)) === 1 || isOfficialLogin(normalizeLogin(login));
