import { randomBytes, randomInt } from 'node:crypto';
import { ApiError, badRequest } from '../http/api-error.ts';
import { TryLimit } from './try-limit.ts';

const LIFETIME_MS = 10 * 60_000;
const TRIES_PER_CODE = 5;
const CODES_PER_WINDOW = 5;

interface SentCode<Subject> {
  userId: number;
  code: string;
  subject: Subject;
  expiresAt: number;
  triesLeft: number;
}

/**
 * One-time codes that prove a phone number or an address. The service sends nothing: each code is printed to its
 * console. `Subject` is the value that the right code returns.
 */
export class OneTimeCodes<Subject> {
  private readonly sent = new Map<string, SentCode<Subject>>();
  private readonly requests = new TryLimit(CODES_PER_WINDOW, LIFETIME_MS);

  constructor(private readonly purpose: string) {}

  /** Creates a code and returns the key for checking it. Earlier codes of the user become invalid. */
  send(userId: number, target: string, subject: Subject): string {
    this.requests.check(String(userId));
    this.requests.fail(String(userId));
    for (const [key, entry] of this.sent) if (entry.userId === userId) this.sent.delete(key);

    const hash = randomBytes(24).toString('base64url');
    const code = String(randomInt(1_000_000)).padStart(6, '0');
    this.sent.set(hash, { userId, code, subject, expiresAt: Date.now() + LIFETIME_MS, triesLeft: TRIES_PER_CODE });
    console.log(`${this.purpose}: код ${code} для ${target}`);
    return hash;
  }

  /** Checks and uses up the code. After too many wrong attempts, the code becomes invalid. */
  use(userId: number, hash: string, code: string): Subject {
    const entry = this.sent.get(hash);
    if (!entry || entry.userId !== userId || entry.expiresAt < Date.now()) {
      throw badRequest('Код устарел. Запросите новый');
    }
    if (entry.code !== code) {
      entry.triesLeft -= 1;
      if (entry.triesLeft > 0) throw badRequest('Неверный код');
      this.sent.delete(hash);
      throw new ApiError(429, 'Слишком много попыток. Запросите новый код');
    }
    this.sent.delete(hash);
    this.requests.clear(String(userId));
    return entry.subject;
  }
}
