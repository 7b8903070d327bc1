/** Writes the page's requests to the HTTP journal, without changing a request or its result. */

import { DIRECT_API, STORAGE_ORIGIN } from '../../config';
import { type NewFetchLogEntry, sanitizeFetchLogUrl, useFetchLog } from '../stores/fetch-log';

const ATTACHMENTS = `${STORAGE_ORIGIN}/tavolen-ru/chat/appendices/`;
const TEXTUAL = /json|text|xml|html|x-www-form-urlencoded|javascript|ecmascript/i;
const MAX_BODY_BYTES = 200_000;

let isInstalled = false;

/** Starts to watch requests as soon as the journal is on. To be called once at start. */
export function installFetchLogHooks(): void {
  // Runs on every change of the store, so it returns at once when there is nothing to do.
  // `isInstalled` is never reset: hooking again would wrap the first hooks and record each request
  // twice.
  const install = () => {
    if (isInstalled || !useFetchLog.getState().enabled) return;
    isInstalled = true;
    hookFetch();
    hookXhr();
  };
  install();
  useFetchLog.subscribe(install);
}

/** Whether the journal records this request: calls to the service and to chat attachments. */
function isJournaledRequestUrl(url: string): boolean {
  return url.includes('/api/') || url.includes(`${DIRECT_API}/`) || url.startsWith(ATTACHMENTS);
}

function hookFetch(): void {
  // The browser's `fetch` refuses to run on a foreign `this`, hence the binding.
  const send = window.fetch.bind(window);
  window.fetch = async (input, init) => {
    const request = input instanceof Request ? input : null;
    const url = sanitizeFetchLogUrl(request?.url ?? String(input));
    if (!isJournaledRequestUrl(url)) return send(input, init);

    const method = (init?.method ?? request?.method ?? 'GET').toUpperCase();
    // Not awaited, so the request is not held up. A `Request` body is still cloned before this
    // call returns, since an async function runs at once up to its first `await`; after `send`,
    // the body would be used up.
    const requestBody = readRequestBody(init?.body, request);
    const startedAt = performance.now();
    const record = async (outcome: Partial<NewFetchLogEntry>, responseBody?: Promise<string | undefined>) => {
      const duration = Math.round(performance.now() - startedAt);
      // `outcome` comes last and overrides the nulls, so a network failure keeps `status: null`.
      // The duration is taken before the bodies are awaited and leaves out that wait.
      const entry = { transport: 'fetch' as const, method, url, status: null, ok: null, duration, ...outcome };
      push({ ...entry, requestBody: await requestBody, responseBody: await responseBody });
    };

    try {
      const reply = await send(input, init);
      const { status, ok } = reply;
      // The clone is made before `reply` is returned, while its body is still unread. The rest of
      // the reading goes on without delaying the caller.
      void record({ status, ok }, isBodyWanted(ok) ? readReplyBody(reply) : undefined);
      return reply;
    } catch (error) {
      void record({ ok: false, error: error instanceof Error ? error.message : String(error) });
      throw error;
    }
  };
}

function hookXhr(): void {
  const { open, send } = XMLHttpRequest.prototype;
  // Carries method and address from `open` to `send`, without keeping finished requests alive. A
  // request opened before the hooks were installed has no entry here and goes unrecorded.
  const opened = new WeakMap<XMLHttpRequest, { method: string; url: string }>();

  XMLHttpRequest.prototype.open = function (this: XMLHttpRequest, ...args: [method: string, url: string | URL]) {
    const [method, url] = args;
    opened.set(this, { method: method.toUpperCase(), url: sanitizeFetchLogUrl(String(url)) });
    // Passes on exactly the arguments given: an explicit `undefined` as the third would make the
    // request synchronous.
    Reflect.apply(open, this, args);
  };

  XMLHttpRequest.prototype.send = function (this: XMLHttpRequest, body) {
    const call = opened.get(this);
    if (call && isJournaledRequestUrl(call.url)) {
      const startedAt = performance.now();
      // `loadend` follows success, error, abort and timeout alike, so one listener is enough.
      this.addEventListener('loadend', () => {
        const ok = this.status >= 200 && this.status < 400;
        push({
          transport: 'xhr',
          method: call.method,
          url: this.responseURL ? sanitizeFetchLogUrl(this.responseURL) : call.url,
          status: this.status || null,
          ok,
          duration: Math.round(performance.now() - startedAt),
          requestBody: describeBody(body),
          responseBody: isBodyWanted(ok) ? readXhrBody(this) : undefined,
          error: this.status === 0 ? 'XHR network error or blocked request' : undefined,
        });
      });
    }
    Reflect.apply(send, this, [body]);
  };
}

const push = (entry: NewFetchLogEntry) => useFetchLog.getState().push(entry);

/**
 * Asked when the answer is there: a failure keeps its body even after the journal was switched
 * off.
 */
const isBodyWanted = (ok: boolean) => !ok || useFetchLog.getState().enabled;

/** Copies the body before the request is sent, because a body can be read only once. */
async function readRequestBody(body: BodyInit | null | undefined, request: Request | null) {
  if (body !== undefined && body !== null) return describeBody(body);
  if (!request || request.method === 'GET' || request.method === 'HEAD') return undefined;
  return readText(request);
}

async function readReplyBody(reply: Response): Promise<string | undefined> {
  if (!TEXTUAL.test(reply.headers.get('content-type') ?? '')) return undefined;
  // A missing header gives 0, so such a body is read. A length of 200001 leaves a note with the
  // size instead.
  const length = Number(reply.headers.get('content-length'));
  return length > MAX_BODY_BYTES ? `[response ${length}b — too large]` : readText(reply);
}

async function readText(message: Request | Response): Promise<string> {
  try {
    return await message.clone().text();
  } catch {
    return '[unreadable body]';
  }
}

function readXhrBody(request: XMLHttpRequest): unknown {
  if (!TEXTUAL.test(request.getResponseHeader('content-type') ?? '')) return undefined;
  if (request.responseType === 'json') return request.response;
  // `responseText` throws for other response types, such as `blob`.
  return request.responseType === '' || request.responseType === 'text' ? request.responseText : undefined;
}

function describeBody(body: unknown): string | undefined {
  if (body === undefined || body === null) return undefined;
  if (body instanceof FormData) return '[FormData]';
  if (body instanceof Blob) return `[binary ${body.size}b]`;
  // A `Uint8Array` of 3 bytes gives `[binary 3b]`. `URLSearchParams` fall through to `String`,
  // which gives text such as `a=1&b=2`.
  if (body instanceof ArrayBuffer || ArrayBuffer.isView(body)) return `[binary ${body.byteLength}b]`;
  return String(body);
}
