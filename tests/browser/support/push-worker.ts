import type { CDPSession, Page, Worker } from '@playwright/test';

interface PushContent {
  data: Record<string, unknown>;
  notification?: { title?: string; body?: string };
}

interface ShownNotification {
  title: string;
  body: string;
  tag: string;
  silent?: boolean;
}

/** The parts of the worker's global scope that are replaced here. */
interface Scope {
  registration: ServiceWorkerRegistration;
  clients: { openWindow: (url: string) => Promise<null> };
  openedWindows: string[];
}

/**
 * The push worker of a page's browser. A test sends pushes to it and reads its notifications. They are only simulated,
 * because some Chromium versions without a window have none.
 */
export class PushWorker {
  private constructor(
    private readonly worker: Worker,
    private readonly session: CDPSession,
    private readonly registrationId: string,
  ) {}

  /** The page must have been opened with `worker: true`. */
  static async of(page: Page): Promise<PushWorker> {
    await page.evaluate(async () => {
      const { active } = await navigator.serviceWorker.ready;
      while (active?.state !== 'activated') {
        await new Promise((resolve) => active?.addEventListener('statechange', resolve, { once: true }));
      }
    });
    const session = await page.context().newCDPSession(page);
    const registrationId = new Promise<string>((resolve) => {
      session.on('ServiceWorker.workerRegistrationUpdated', ({ registrations: [first] }) => {
        if (first) resolve(first.registrationId);
      });
    });
    await session.send('ServiceWorker.enable');
    const [worker] = page.context().serviceWorkers();
    if (!worker) throw new Error('The worker does not run');
    await worker.evaluate(standInForScreen);
    return new PushWorker(worker, session, await registrationId);
  }

  async deliver(content: PushContent | string): Promise<void> {
    const data = typeof content === 'string' ? content : JSON.stringify({ talchatWebPush: '1', ...content });
    const { origin } = new URL(this.worker.url());
    await this.session.send('ServiceWorker.deliverPushMessage', { origin, registrationId: this.registrationId, data });
  }

  shown(): Promise<ShownNotification[]> {
    return this.worker.evaluate(async () => {
      const notifications = await (globalThis as unknown as Scope).registration.getNotifications();
      return notifications.map(({ title, body, tag, silent }) => ({ title, body, tag, silent: Boolean(silent) }));
    });
  }

  /** Clicks a notification or one of its buttons. Returns the addresses of newly opened windows. */
  click(title: string, action = ''): Promise<string[]> {
    return this.worker.evaluate(
      async ([wanted, pressed]) => {
        const scope = globalThis as unknown as Scope;
        const notification = (await scope.registration.getNotifications()).find((one) => one.title === wanted);
        const work: Promise<unknown>[] = [];
        const waitUntil = (promise: Promise<unknown>) => work.push(promise);
        dispatchEvent(Object.assign(new Event('notificationclick'), { notification, action: pressed, waitUntil }));
        await Promise.all(work);
        return scope.openedWindows.splice(0);
      },
      [title, action] as const,
    );
  }
}

/** Runs in the worker. A browser opens windows only after a real click, so the requests are only noted. */
function standInForScreen(): void {
  const scope = globalThis as unknown as Scope;
  const screen = new Set<{ title: string; tag: string }>();
  Object.assign(scope, { openedWindows: [] });
  scope.clients.openWindow = async (url) => {
    scope.openedWindows.push(url);
    return null;
  };
  Object.assign(scope.registration, {
    showNotification: async (title: string, options: NotificationOptions) => {
      for (const one of screen) if (options.tag && one.tag === options.tag) screen.delete(one);
      const shown = { ...options, title, tag: options.tag ?? '', close: () => screen.delete(shown) };
      screen.add(shown);
    },
    getNotifications: async ({ tag }: { tag?: string } = {}) => [...screen].filter((one) => !tag || one.tag === tag),
  });
}
