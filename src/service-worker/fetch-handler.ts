import { OWN_ORIGINS } from '../config';
import { limitMediaSpace, WORKER_MEDIA_CACHE } from '../core/cache/media-space';
import { OFFLINE_HTML } from './offline-page';
import { type FetchEvent, worker } from './scope';
import { getCurrentUserId } from './worker-state';

const MEDIA = ['image', 'audio', 'video'];

/**
 * Answers requests for known media from the cache, and shows the offline page without a network. The browser handles
 * all other requests. Files of the app are never cached, because an old release would then stay beside the new one.
 */
export function handleFetch(event: FetchEvent): void {
  const { request } = event;
  if (request.method !== 'GET') return;
  if (request.mode === 'navigate') event.respondWith(answerNavigation(event));
  else if (isMedia(request)) event.respondWith(answerMedia(request, event));
}

function isMedia({ destination, headers, url }: Request): boolean {
  const { origin, pathname } = new URL(url);
  const isOfApp = origin === worker.location.origin && pathname.startsWith('/assets/');
  return MEDIA.includes(destination) && !headers.has('range') && !isOfApp;
}

async function answerNavigation({ request, preloadResponse }: FetchEvent): Promise<Response> {
  try {
    const page = (await preloadResponse) ?? (await fetch(request));
    // In Firefox, a preload without a network does not fail but gives such an answer.
    if (page.type !== 'error') return page;
  } catch {
    // There is no network.
  }
  return new Response(OFFLINE_HTML, { headers: { 'Content-Type': 'text/html; charset=utf-8' } });
}

async function answerMedia(request: Request, event: FetchEvent): Promise<Response> {
  const cache = await caches.open(WORKER_MEDIA_CACHE).catch(() => null);
  const known = await cache?.match(request).catch(() => undefined);
  if (known) return known;
  // Copies belong to the signed-in user. The page deletes the user first and then the cache, so a late copy for `cache`
  // is lost with it. Pages without a user, such as the sign-in page, leave no copies.
  const [reply, userId] = await Promise.all([load(request), getCurrentUserId()]);
  // A reply without a readable status may be an error, which would then stay in the cache.
  if (userId && reply.ok && reply.type !== 'opaque') {
    const copy = reply.clone();
    event.waitUntil(
      Promise.resolve(cache?.put(request, copy))
        .then(limitMediaSpace)
        .catch(() => {}),
    );
  }
  return reply;
}

/** Requests media from the app's own hosts in a mode that makes the reply readable, so that it can be cached. */
async function load(request: Request): Promise<Response> {
  const { origin } = new URL(request.url);
  if (request.mode !== 'no-cors' || origin === worker.location.origin || !OWN_ORIGINS.includes(origin)) {
    return fetch(request);
  }
  const readable = await fetch(request.url, { mode: 'cors', credentials: 'omit' }).catch(() => null);
  return readable?.ok ? readable : fetch(request);
}
