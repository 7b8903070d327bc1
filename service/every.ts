import type { Service } from './service.ts';

/** Does small work again and again while the service runs. */
export function every(service: Service, intervalMs: number, work: () => void): void {
  const timer = setInterval(work, intervalMs).unref();
  service.app.addHook('onClose', async () => clearInterval(timer));
}
