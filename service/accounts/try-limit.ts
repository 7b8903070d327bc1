import { ApiError } from '../http/api-error.ts';

/** Stops guessing: after so many failed tries somebody has to wait until the window is over. */
export class TryLimit {
  private readonly failures = new Map<string, { count: number; until: number }>();

  constructor(
    private readonly max: number,
    private readonly windowMs: number,
  ) {}

  /** Refuses when the tries are used up. */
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
