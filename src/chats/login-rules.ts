/** Logins that people choose for groups, channels and bots. */

/** Begins the logins of the service itself. */
const RESERVED_WORD = 'tavolen';

/** What a login field keeps of what is typed into it. */
export const sanitizeLoginInput = (text: string): string => text.toLowerCase().replace(/[^a-z0-9_.]/g, '');

/** Of another alphabet, as when the keyboard is still a Russian one. */
export const hasForeignLetters = (text: string): boolean => /(?![a-z])\p{L}/iu.test(text);

export const hasLoginCharacters = (login: string): boolean => /^[a-z0-9_.]+$/.test(login);

const isReservedLogin = (login: string): boolean => login.replace(/^@/, '').toLowerCase().startsWith(RESERVED_WORD);

/** Why a new chat cannot have this login, if so. */
export function findLoginFault(login: string): string | undefined {
  if (!hasLoginCharacters(login)) return 'Login: только a-z, 0-9, _ и .';
  return isReservedLogin(login) ? `Логин не может начинаться с «${RESERVED_WORD}»` : undefined;
}
