const RESERVED_START = 'tavolen';
const OFFICIAL_WORDS = (process.env.VITE_OFFICIAL_LOGINS ?? 'tavochat,tavolen')
  .split(',')
  .map((word) => word.trim().toLowerCase())
  .filter(Boolean);

/** Logins that are drawn as the service's own; nobody else may take one. */
export const isOfficialLogin = (login: string) =>
  login.toLowerCase().startsWith(RESERVED_START) || OFFICIAL_WORDS.some((word) => login.toLowerCase().includes(word));
