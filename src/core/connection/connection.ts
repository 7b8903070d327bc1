import type { Socket } from 'socket.io-client';

type Handler = Parameters<Socket['on']>[1];

/** A socket whose code is loaded on the first connection. Handlers and requests from before wait for the code. */
export interface Connection {
  readonly connected: boolean;
  /** Whether the socket reconnects after a break. */
  readonly isWanted: boolean;
  /** The service's name for this connection. */
  readonly id: string | undefined;
  /** The transport in use: "polling" or "websocket". */
  readonly transport: string | undefined;
  on: (event: string, handler: Handler) => void;
  off: (event: string, handler: Handler) => void;
  emit: (event: string, ...args: unknown[]) => void;
  timeout: (ms: number) => { emitWithAck: (event: string, ...args: unknown[]) => Promise<unknown> };
  open: () => void;
  close: () => void;
  /** Connects again with other credentials. */
  renew: (credentials: { auth: object; extraHeaders: Record<string, string> }) => void;
}

const RETRY_MS = 3000;

export function createConnection(makeSocket: () => Promise<Socket>): Connection {
  let socket: Socket | undefined;
  let loading: Promise<Socket> | undefined;
  let isWanted = false;
  let waiting: [event: string, handler: Handler][] = [];

  const load = () => {
    loading ??= makeSocket().then(
      (made) => {
        socket = made;
        for (const [event, handler] of waiting) made.on(event, handler);
        waiting = [];
        if (isWanted) connect(made);
        return made;
      },
      (error: unknown) => {
        loading = undefined;
        setTimeout(() => isWanted && open(), RETRY_MS);
        throw error;
      },
    );
    return loading;
  };

  const open = () => {
    isWanted = true;
    if (socket) connect(socket);
    else load().catch(() => {}); // `load` tries again by itself.
  };

  return {
    get connected() {
      return socket !== undefined && isAlive(socket);
    },
    get isWanted() {
      return isWanted;
    },
    get id() {
      return socket?.id;
    },
    get transport() {
      return socket?.connected ? socket.io.engine.transport.name : undefined;
    },
    on: (event, handler) => {
      if (socket) socket.on(event, handler);
      else waiting.push([event, handler]);
    },
    off: (event, handler) => {
      socket?.off(event, handler);
      waiting = waiting.filter((entry) => entry[0] !== event || entry[1] !== handler);
    },
    emit: (event, ...args) => {
      // Events from before the connection are dropped: the service learns the current state when the socket connects.
      socket?.emit(event, ...args);
    },
    timeout: (ms) => ({
      emitWithAck: async (event, ...args) => (await load()).timeout(ms).emitWithAck(event, ...args),
    }),
    open,
    close: () => {
      isWanted = false;
      socket?.disconnect();
    },
    renew: ({ auth, extraHeaders }) => {
      // A socket that does not exist yet will take the credentials of the moment it is made.
      if (!socket) return;
      isWanted = true;
      socket.auth = auth;
      Object.assign(socket.io.opts, { query: {}, extraHeaders });
      socket.disconnect().connect();
    },
  };
}

/**
 * After a sleep of the device, a dead line still looks sound. What is sent over it would go out with the next connection:
 * after later changes that went over HTTP, or in the name of another user.
 */
const isAlive = ({ connected, io }: Socket): boolean => connected && !io.engine._hasPingExpired();

/** Connects at once, even if the next automatic attempt is still some seconds away. */
function connect(socket: Socket): void {
  if (socket.connected) return;
  const isWaitingToRetry = socket.active && socket.io.engine?.readyState === 'closed';
  if (isWaitingToRetry) socket.disconnect();
  // A second call during the handshake would open a second session on the same line.
  if (!socket.active) socket.connect();
}
