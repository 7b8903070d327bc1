/** The only connection to the service. Users of its events must remove only their own handlers. */

import type { io as IoFunction, Socket } from 'socket.io-client';
import { APP_BUILD, APP_VERSION } from '../../config';
import { isNativeApp } from '../../platform/app-kind';
import { formatVersion } from '../../platform/browser/app-version';
import { runWhenIdle } from '../../platform/browser/idle';
import { readLocalValue, storeLocalValue } from '../../platform/browser/local-storage';
import { getSocketUrl } from './bases';
import { getAuthTokenSync } from '../account/auth-token';
import { isPageOver } from '../page-end';
import { useWsLog } from '../stores/ws-log';
import { makeDeviceId } from '../text/ids';
import { type Connection, createConnection } from './connection';
import { startPresence } from './presence';
import { surviveBrokenUpgrades } from './upgrade';

const DEVICE_ID_KEY = 'chat-socket-device-id';
/** Without the socket nothing new arrives, so the connection does not wait long for a busy page. */
const CONNECT_WITHIN_MS = 300;
const ONCE_LIMIT_MS = 10_000;

let connection: Connection | null = null;
let stopWaiting: (() => void) | undefined;

/** The connection, created on first use. It connects only on request. */
export function getSocket(): Connection {
  connection ??= createConnection(async () => createSocket((await import('socket.io-client')).io));
  return connection;
}

export function connectSocket(): void {
  stopWaiting?.();
  if (isPageOver()) return; // The connection would belong to the next user.
  getSocket().open();
}

/** Connects when the page is idle, because loading the socket's code would delay the first chats. */
export function connectSoon(): void {
  if (connection?.isWanted) return connectSocket();
  let isWanted = true;
  stopWaiting = () => {
    isWanted = false;
  };
  runWhenIdle(() => isWanted && connectSocket(), CONNECT_WITHIN_MS);
}

export function disconnectSocket(): void {
  stopWaiting?.();
  connection?.close();
}

export function isSocketConnected(): boolean {
  return connection?.connected ?? false;
}

/** Ends the connection for good. The next connection starts with the current token and device id. */
export function resetSocket(): void {
  disconnectSocket();
  connection = null;
}

/** Connects again with another token, or with the cookie alone. */
export function updateSocketToken(token: string | null): void {
  connection?.renew(credentials(token));
}

let deviceId: string | undefined;

/** The id of this installation. It stays the same after a sign-out. */
export function getSocketDeviceId(): string {
  deviceId ??= readLocalValue(DEVICE_ID_KEY) || createDeviceId();
  return deviceId;
}

function createDeviceId(): string {
  const id = makeDeviceId('web');
  storeLocalValue(DEVICE_ID_KEY, id);
  return id;
}

/**
 * Sends one event as another account of this phone, over a short connection of its own. Fails if the service does not
 * confirm it.
 */
export async function emitOnceAs(token: string, event: string, payload: object): Promise<void> {
  const socket = openSocket((await import('socket.io-client')).io, token).connect();
  try {
    await socket.timeout(ONCE_LIMIT_MS).emitWithAck(event, payload);
  } finally {
    socket.disconnect();
  }
}

const openSocket = (io: typeof IoFunction, token: string | null): Socket =>
  io(getSocketUrl(), {
    path: '/v2/chat/socket.io',
    withCredentials: true,
    transports: ['polling', 'websocket'],
    autoConnect: false,
    forceNew: true,
    ...credentials(token),
  });

function createSocket(io: typeof IoFunction): Socket {
  const created = openSocket(io, getAuthTokenSync());
  surviveBrokenUpgrades(created);
  startPresence(created, () => connection);
  created.onAny((event: string, ...args: unknown[]) => record('↓ in', event, args));
  created.onAnyOutgoing((event: string, ...args: unknown[]) => record('↑ out', event, args));
  return created;
}

/** A browser signs in with its cookie, the phone shell with its token. */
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
