/** The types of the worker's global scope, as far as they are used here. The types for pages do not include them. */

interface WorkerEvent extends Event {
  /** Keeps the worker alive until the work has finished. */
  waitUntil: (work: Promise<unknown>) => void;
}

export interface PushEvent extends WorkerEvent {
  readonly data: { json: () => unknown } | null;
}

interface NotificationEvent extends WorkerEvent {
  readonly notification: Notification;
  /** The id of the pressed button. Empty for a click on the notification itself. */
  readonly action: string;
}

export interface PageMessageEvent extends WorkerEvent {
  readonly data: unknown;
  readonly source: { readonly id?: string } | null;
}

export interface FetchEvent extends WorkerEvent {
  readonly request: Request;
  /** The page that the browser requested while the worker was still starting. */
  readonly preloadResponse?: Promise<Response | undefined>;
  respondWith: (reply: Promise<Response>) => void;
}

/** An open page. */
export interface PageWindow {
  readonly id: string;
  readonly url: string;
  readonly focused: boolean;
  readonly visibilityState: DocumentVisibilityState;
  postMessage: (message: object) => void;
  focus: () => Promise<PageWindow>;
  navigate: (url: string) => Promise<PageWindow | null>;
}

interface WorkerEvents {
  install: WorkerEvent;
  activate: WorkerEvent;
  push: PushEvent;
  message: PageMessageEvent;
  notificationclick: NotificationEvent;
  notificationclose: NotificationEvent;
  fetch: FetchEvent;
}

interface WorkerScope {
  readonly location: Location;
  readonly registration: ServiceWorkerRegistration;
  readonly clients: {
    matchAll: (options: { type: 'window'; includeUncontrolled: boolean }) => Promise<PageWindow[]>;
    openWindow: (url: string) => Promise<PageWindow | null>;
    claim: () => Promise<void>;
  };
  skipWaiting: () => Promise<void>;
  addEventListener: <N extends keyof WorkerEvents>(name: N, listener: (event: WorkerEvents[N]) => void) => void;
}

export const worker = globalThis as unknown as WorkerScope;
