/** The reasons for waiting in a call, each with its own timer. */
type TimerName = 'ring' | 'connection' | 'reconnect' | 'ice-restart' | 'resume';

/** The timers of one call. */
export class CallTimers {
  private readonly timers = new Map<TimerName, ReturnType<typeof setTimeout>>();

  /** Starts a timer. A running one starts again. */
  start(name: TimerName, delayMs: number, run: () => void): void {
    this.stop(name);
    const timer = setTimeout(() => {
      this.timers.delete(name);
      run();
    }, delayMs);
    this.timers.set(name, timer);
  }

  /** Starts a timer only if it is not running yet. */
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
