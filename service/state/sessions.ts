import { createHash, randomBytes } from 'node:crypto';
import type { SessionRow } from './records.ts';
import type { State } from './state.ts';

const ACCESS_TOKEN_TTL_MS = 5 * 60_000;

const digest = (token: string): string => createHash('sha256').update(token).digest('hex');

/** The sessions, stored by the hash of their token. The files of the service can therefore not be used to sign in. */
export class Sessions {
  private readonly rows: Map<string, SessionRow>;
  /** One-time tokens that the identity page gives to the phone shell. */
  private readonly accessTokens = new Map<string, { userId: number; expiresAt: number }>();

  constructor(private readonly state: State) {
    this.rows = state.table('sessions');
  }

  /** Starts a session and returns its token. Afterwards, only the client knows the token. */
  start(userId: number, device: Partial<SessionRow> = {}): { token: string; session: SessionRow } {
    const token = randomBytes(32).toString('base64url');
    const now = new Date().toISOString();
    const session: SessionRow = { ...device, id: this.state.nextId('session'), userId, createdAt: now, updatedAt: now };
    this.rows.set(digest(token), session);
    this.state.changed();
    return { token, session };
  }

  find(token: string | undefined): SessionRow | undefined {
    return token ? this.rows.get(digest(token)) : undefined;
  }

  ofUser(userId: number): SessionRow[] {
    return [...this.rows.values()].filter((session) => session.userId === userId);
  }

  end(sessionId: number): void {
    for (const [key, session] of this.rows) if (session.id === sessionId) this.rows.delete(key);
    this.state.changed();
  }

  /** Gives the session a new token. The old one becomes invalid. */
  renew(sessionId: number): string | undefined {
    const entry = [...this.rows].find(([, session]) => session.id === sessionId);
    if (!entry) return undefined;
    const token = randomBytes(32).toString('base64url');
    this.rows.delete(entry[0]);
    this.rows.set(digest(token), entry[1]);
    return token;
  }

  createAccessToken(userId: number): string {
    const token = randomBytes(32).toString('base64url');
    this.accessTokens.set(digest(token), { userId, expiresAt: Date.now() + ACCESS_TOKEN_TTL_MS });
    return token;
  }

  /** The user of an access token. Each token works only once. */
  useAccessToken(token: string): number | undefined {
    const key = digest(token);
    const entry = this.accessTokens.get(key);
    this.accessTokens.delete(key);
    return entry && entry.expiresAt > Date.now() ? entry.userId : undefined;
  }
}
