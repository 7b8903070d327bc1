/** The one connection to the service. Whoever listens to its events removes just the own handlers. */

import { io, type Socket } from 'socket.io-client';
import { APP_BUILD, APP_VERSION } from '../../config';
import { isNativeApp } from '../../platform/app-kind';
import { formatVersion } from '../../platform/app-version';
import { readLocalValue, storeLocalValue } from '../../platform/local-storage';
import { getSocketUrl } from './bases';
import { getAuthTokenSync } from '../account/auth-token';
import { useWsLog } from '../stores/ws-log';
import { makeDeviceId } from '../text/ids';
import { startPresence } from './presence';

const DEVICE_ID_KEY = 'chat-socket-device-id';

let socket: Socket | null = null;

/** The connection, made on first use; it connects only when asked to. */
export function getSocket(): Socket {
  socket ??= createSocket();
  return socket;
}

/** Connects at once, also when the next attempt of a broken connection is still some seconds away. */
export function connectSocket(): void {
  const connection = getSocket();
  if (connection.connected) return;
  const isWaitingToRetry = connection.active && connection.io.engine?.readyState === 'closed';
  if (isWaitingToRetry) connection.disconnect();
  // A second call during the handshake would open a second session on the same line.
  if (!connection.active) connection.connect();
}

export function disconnectSocket(): void {
  socket?.disconnect();
}

export function isSocketConnected(): boolean {
  return socket?.connected ?? false;
}

/** Ends the connection for good: the next one starts with the token and device id of that moment. */
export function resetSocket(): void {
  socket?.disconnect();
  socket = null;
}

/** Connects again as the owner of another token, or with the cookie alone. */
export function updateSocketToken(token: string | null): void {
  if (!socket) return;
  const { auth, extraHeaders } = credentials(token);
  socket.auth = auth;
  Object.assign(socket.io.opts, { query: {}, extraHeaders });
  socket.disconnect().connect();
}

let deviceId: string | undefined;

/** The name of this installation, which outlives sign-outs. */
export function getSocketDeviceId(): string {
  deviceId ??= readLocalValue(DEVICE_ID_KEY) || createDeviceId();
  return deviceId;
}

function createDeviceId(): string {
  const id = makeDeviceId('web');
  storeLocalValue(DEVICE_ID_KEY, id);
  return id;
}

function createSocket(): Socket {
  const created = io(getSocketUrl(), {
    path: '/v2/chat/socket.io',
    withCredentials: true,
    transports: ['polling', 'websocket'],
    autoConnect: false,
    forceNew: true,
    ...credentials(getAuthTokenSync()),
  });
  startPresence(created, () => socket);
  created.onAny((event: string, ...args: unknown[]) => record('↓ in', event, args));
  created.onAnyOutgoing((event: string, ...args: unknown[]) => record('↑ out', event, args));
  return created;
}

/** In a browser the cookie signs the connection in; the shell shows its token. */
function credentials(token: string | null) {
  const device = { deviceId: getSocketDeviceId(), appVersion: formatVersion(APP_VERSION, APP_BUILD) };
  if (!isNativeApp()) return { auth: device, extraHeaders: {} };
  return {
    auth: { ...(token && { token }), ...device },
    extraHeaders: {
      'X-Chat-Device-Id': device.deviceId,
      'X-Chat-App-Version': device.appVersion,
      ...(token && { Authorization: `Bearer ${token}` }),
    },
  };
}

function record(dir: '↓ in' | '↑ out', event: string, args: unknown[]): void {
  const values = args.filter((arg) => typeof arg !== 'function');
  useWsLog.getState().push({ dir, event, payload: values.length > 1 ? values : values[0] });
}
