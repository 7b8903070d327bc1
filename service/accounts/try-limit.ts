import { ApiError } from '../http/api-error.ts';

/** Limits guessing: after too many failures, a user must wait until the time window ends. */
export class TryLimit {
  private readonly failures = new Map<string, { count: number; until: number }>();

  constructor(
    private readonly max: number,
    private readonly windowMs: number,
  ) {}

  /** Throws if no attempts are left. */
  check(who: string): void {
    const entry = this.failures.get(who);
    if (!entry || entry.until < Date.now()) return void this.failures.delete(who);
    if (entry.count >= this.max) throw new ApiError(429, 'Слишком много попыток. Попробуйте позже');
  }

  fail(who: string): void {
    const entry = this.failures.get(who) ?? { count: 0, until: Date.now() + this.windowMs };
    entry.count += 1;
    this.failures.set(who, entry);
  }

  clear(who: string): void {
    this.failures.delete(who);
  }
}
