import type { Service } from './service.ts';

/** Repeats small work while the service is running. */
export function every(service: Service, intervalMs: number, work: () => void): void {
  const timer = setInterval(work, intervalMs).unref();
  service.app.addHook('onClose', async () => clearInterval(timer));
}
