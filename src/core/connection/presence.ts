/** Tells the service whether the user is looking at the app. */

import type { Socket } from 'socket.io-client';
import { onAppEvent } from '../events';
import type { Connection } from './connection';
import { isPageForeground } from './foreground';

type Line = Pick<Connection, 'connected' | 'emit'>;

const PING_EVERY_MS = 50_000;

let pingTimer: ReturnType<typeof setInterval> | undefined;
let isPageWatched = false;

/** Reports the presence when `socket` connects. Page events go to the connection that `current` returns. */
export function startPresence(socket: Socket, current: () => Line | null): void {
  socket.on('connect', () => updatePresence(socket));
  socket.on('disconnect', stopPings);
  if (isPageWatched) return;
  isPageWatched = true;
  const update = () => updatePresence(current());
  document.addEventListener('visibilitychange', update);
  window.addEventListener('focus', update);
  window.addEventListener('blur', update);
  // A phone may show the page before it reports that the app is in front again.
  onAppEvent('chat-app-resume', update);
}

function updatePresence(socket: Line | null): void {
  if (!socket?.connected) return;
  stopPings();
  if (!isPageForeground()) {
    socket.emit('presence:inactive');
    return;
  }
  const ping = () => {
    if (socket.connected && isPageForeground()) socket.emit('presence:ping');
  };
  socket.emit('presence:active');
  ping();
  pingTimer = setInterval(ping, PING_EVERY_MS);
}

const stopPings = () => clearInterval(pingTimer);
