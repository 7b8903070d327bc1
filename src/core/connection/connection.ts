import type { Socket } from 'socket.io-client';

type Handler = Parameters<Socket['on']>[1];

/** A socket whose code is loaded when it first connects. What is asked of it before that waits for it. */
export interface Connection {
  readonly connected: boolean;
  /** Whether it connects again when it breaks. */
  readonly isWanted: boolean;
  /** The service's name for this connection. */
  readonly id: string | undefined;
  /** The way it takes at the moment: "polling" or "websocket". */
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
    else load().catch(() => {}); // It is asked for again.
  };

  return {
    get connected() {
      return socket?.connected ?? false;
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
      // The service learns of the present when it is connected: nothing of before has to be kept for it.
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
      // One that is still to be made takes the credentials of that moment.
      if (!socket) return;
      isWanted = true;
      socket.auth = auth;
      Object.assign(socket.io.opts, { query: {}, extraHeaders });
      socket.disconnect().connect();
    },
  };
}

/** At once, also when the next attempt of a broken connection is still some seconds away. */
function connect(socket: Socket): void {
  if (socket.connected) return;
  const isWaitingToRetry = socket.active && socket.io.engine?.readyState === 'closed';
  if (isWaitingToRetry) socket.disconnect();
  // A second call during the handshake would open a second session on the same line.
  if (!socket.active) socket.connect();
}
