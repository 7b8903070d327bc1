import type { Browser, BrowserContext, BrowserContextOptions } from '@playwright/test';
import { SOURCES_URL } from './sources.ts';

/** The device and the look of a page. */
export interface Look {
  /** Uses the window size and touch screen of a phone. */
  phone?: boolean;
  dark?: boolean;
  /** Allows the service worker. A test cannot intercept the requests of the worker. */
  worker?: boolean;
}

const PHONE: BrowserContextOptions = { viewport: { width: 390, height: 844 }, isMobile: true, hasTouch: true };

/** The browsers that a test opens. Each has its own cookies and storage. Their errors are collected. */
export class Visits {
  /** Uncaught errors, and requests to other hosts than the service. */
  readonly faults: string[] = [];
  /** Prepares a browser before its first page opens. */
  onBegin: (context: BrowserContext) => Promise<void> = async () => {};
  private readonly contexts: BrowserContext[] = [];

  constructor(
    private readonly browser: Browser,
    private readonly origin: string,
    /** The address to which pages may upload files. */
    private readonly storageOrigin?: string,
  ) {}

  async begin({ phone = false, dark = false, worker = false }: Look = {}): Promise<BrowserContext> {
    const localStorage = [{ name: 'chat-theme', value: dark ? 'dark' : 'light' }];
    const context = await this.browser.newContext({
      ...(phone && PHONE),
      baseURL: this.origin,
      colorScheme: dark ? 'dark' : 'light',
      serviceWorkers: worker ? 'allow' : 'block',
      storageState: { cookies: [], origins: [{ origin: this.origin, localStorage }] },
    });
    // Hides the question about notifications, which would appear in the middle of a test.
    await context.addInitScript(() => {
      if (location.protocol.startsWith('http')) sessionStorage.setItem('notif-prompt-shown', '1');
    });
    context.on('weberror', (fault) => this.faults.push(fault.error().stack || String(fault.error())));
    context.on('request', (request) => {
      const url = new URL(request.url());
      const isOurs = [this.origin, this.storageOrigin, SOURCES_URL].includes(url.origin);
      if (/^(?:http|ws)s?:$/.test(url.protocol) && !isOurs) this.faults.push(`Чужой адрес: ${url}`);
    });
    this.contexts.push(context);
    await this.onBegin(context);
    return context;
  }

  async end(): Promise<void> {
    await Promise.all(
      this.contexts.map(async (context) => {
        // Requests that a test intercepts may still be under way. They fail now, which is no fault.
        await Promise.all([context, ...context.pages()].map((place) => place.unrouteAll({ behavior: 'ignoreErrors' })));
        await context.close();
      }),
    );
  }
}
