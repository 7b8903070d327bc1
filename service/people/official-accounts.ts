const RESERVED_START = 'tavolen';
const OFFICIAL_WORDS = (process.env.VITE_OFFICIAL_LOGINS ?? 'tavochat,tavolen')
  .split(',')
  .map((word) => word.trim().toLowerCase())
  .filter(Boolean);

/** Whether the client shows the login as an official account. Users cannot choose such a login. */
export const isOfficialLogin = (login: string) =>
  login.toLowerCase().startsWith(RESERVED_START) || OFFICIAL_WORDS.some((word) => login.toLowerCase().includes(word));
