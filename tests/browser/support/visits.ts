import type { Browser, BrowserContext, BrowserContextOptions } from '@playwright/test';

/** How a page is looked at. */
export interface Look {
  /** A phone's window and touch screen. */
  phone?: boolean;
  dark?: boolean;
  /** With the service worker, whose requests a test cannot answer. */
  worker?: boolean;
}

const PHONE: BrowserContextOptions = { viewport: { width: 390, height: 844 }, isMobile: true, hasTouch: true };

/** The browsers that one test opens, each with cookies and storage of its own, and what went wrong in them. */
export class Visits {
  /** Errors that nobody caught, and requests that left the service's own address. */
  readonly faults: string[] = [];
  /** Prepares a browser before its first page opens. */
  onBegin: (context: BrowserContext) => Promise<void> = async () => {};
  private readonly contexts: BrowserContext[] = [];

  constructor(
    private readonly browser: Browser,
    private readonly origin: string,
    /** Where the service lets pages send files to. */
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
    // The offer of notifications would come over whatever a test is doing by then.
    await context.addInitScript(() => {
      if (location.protocol.startsWith('http')) sessionStorage.setItem('notif-prompt-shown', '1');
    });
    context.on('weberror', (fault) => this.faults.push(fault.error().stack || String(fault.error())));
    context.on('request', (request) => {
      const url = new URL(request.url());
      const isOurs = url.origin === this.origin || url.origin === this.storageOrigin;
      if (/^(?:http|ws)s?:$/.test(url.protocol) && !isOurs) this.faults.push(`Чужой адрес: ${url}`);
    });
    this.contexts.push(context);
    await this.onBegin(context);
    return context;
  }

  async end(): Promise<void> {
    await Promise.all(this.contexts.map((context) => context.close()));
  }
}
