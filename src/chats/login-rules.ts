/** Logins that people choose for groups, channels and bots. */

/** The service's own logins begin with this word. */
const RESERVED_WORD = 'tavolen';

/** Removes the characters that a login may not contain. */
export const sanitizeLoginInput = (text: string): string => text.toLowerCase().replace(/[^a-z0-9_.]/g, '');

/** Whether a text has letters of another alphabet, for example from a Russian keyboard. */
export const hasForeignLetters = (text: string): boolean => /(?![a-z])\p{L}/iu.test(text);

export const hasLoginCharacters = (login: string): boolean => /^[a-z0-9_.]+$/.test(login);

const isReservedLogin = (login: string): boolean => login.replace(/^@/, '').toLowerCase().startsWith(RESERVED_WORD);

/** The reason why a new chat cannot have this login; undefined when it can. */
export function findLoginFault(login: string): string | undefined {
  if (!hasLoginCharacters(login)) return 'Login: только a-z, 0-9, _ и .';
  return isReservedLogin(login) ? `Логин не может начинаться с «${RESERVED_WORD}»` : undefined;
}
