/** What ends waiting in a call. */
type TimerName = 'ring' | 'connection' | 'reconnect' | 'ice-restart' | 'resume';

/** The clocks of one call, each known by its name. */
export class CallTimers {
  private readonly timers = new Map<TimerName, ReturnType<typeof setTimeout>>();

  /** Starts a clock, anew if it runs. */
  start(name: TimerName, delayMs: number, run: () => void): void {
    this.stop(name);
    const timer = setTimeout(() => {
      this.timers.delete(name);
      run();
    }, delayMs);
    this.timers.set(name, timer);
  }

  /** Lets a running clock run on. */
  startOnce(name: TimerName, delayMs: number, run: () => void): void {
    if (!this.timers.has(name)) this.start(name, delayMs, run);
  }

  stop(...names: TimerName[]): void {
    for (const name of names) {
      clearTimeout(this.timers.get(name));
      this.timers.delete(name);
    }
  }

  stopAll(): void {
    this.stop(...this.timers.keys());
  }
}
