import { OFFICIAL_LOGINS } from '../../config';
import { toTrimmedString } from '../text/values';

/** A login for comparisons: without "@", in lower case. */
export const normalizeLogin = (login: unknown): string => toTrimmedString(login).replace(/^@+/, '').toLowerCase();

/** Whether a normalized login holds an official word. The service gives such logins to nobody else. */
export const isOfficialLogin = (login: string): boolean => OFFICIAL_LOGINS.some((word) => login.includes(word));

/** Whether a login or user id is one of the service's own; the first account is the service itself. */
export const isOfficialAccount = (login: unknown, userId?: unknown): boolean =>
  Number(toTrimmedString(userId)) === 1 || isOfficialLogin(normalizeLogin(login));
