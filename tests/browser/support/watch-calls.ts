import type { Page } from '@playwright/test';

/** Tells of each call of a page to the service, by HTTP or by the socket, as "GET /chats". */
export function watchCalls(page: Page, onCall: (call: string) => unknown): void {
  const noteSent = (packets: string) => {
    const sent = packets.matchAll(/"api:request",\{"method":"(\w+)","path":"([^"?]+)/g);
    for (const [, method, path] of sent) onCall(`${method} ${path}`);
  };
  page.on('request', (request) => {
    const [, path] = /\/(?:api|v2)(?:\/chat)?(\/[^?]+)/.exec(request.url()) ?? [];
    // A new connection sends its messages by HTTP at first.
    if (path?.startsWith('/socket.io')) noteSent(request.postData() ?? '');
    else if (path) onCall(`${request.method()} ${path}`);
  });
  page.on('websocket', (socket) => socket.on('framesent', ({ payload }) => noteSent(String(payload))));
}
