import type { BrowserContext } from '@playwright/test';
import type { PushVendor } from '../../../service/testing/push-vendor.ts';

/**
 * Lets the pages of a browser subscribe to pushes, with notifications allowed. The test acts as the vendor, because a
 * real one cannot be reached. Use `PushWorker.deliver` to forward the received pushes.
 */
export async function subscribeAt(vendor: PushVendor, context: BrowserContext): Promise<void> {
  await context.exposeFunction('subscribeAtVendor', () => vendor.subscribe());
  await context.addInitScript(() => {
    const { subscribeAtVendor } = window as unknown as { subscribeAtVendor: () => Promise<PushSubscriptionJSON> };
    let current: object | null = null;
    Object.defineProperty(Notification, 'permission', { get: () => 'granted' });
    Object.assign(PushManager.prototype, {
      getSubscription: async () => current,
      subscribe: async (options: PushSubscriptionOptionsInit) => {
        const content = await subscribeAtVendor();
        const { buffer } = options.applicationServerKey as Uint8Array;
        const unsubscribe = async () => {
          current = null;
          return true;
        };
        const getKey = (name: string) => {
          const text = content.keys?.[name] ?? '';
          return Uint8Array.from(atob(text.replaceAll('-', '+').replaceAll('_', '/')), (char) => char.charCodeAt(0))
            .buffer;
        };
        current = { ...content, options: { applicationServerKey: buffer }, toJSON: () => content, getKey, unsubscribe };
        return current;
      },
    });
  });
}
