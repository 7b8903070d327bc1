import type { Server, Socket } from 'socket.io';

/** An open connection of a signed-in device. */
export interface Connection {
  id: string;
  userId: number;
  sessionId: number;
  deviceId?: string;
  appVersion?: string;
  /** Whether the page is in front. The presence events tell this. */
  active: boolean;
  lastPingAt: number;
  socket: Socket;
}

/** The origin of an event: a connection, or the whole session if the call came over HTTP. */
export interface Origin {
  sessionId: number;
  connectionId?: string;
}

type EventHandler = (connection: Connection, payload: unknown, reply?: (answer: unknown) => void) => void;
type ConnectionHandler = (connection: Connection) => void;

/** The open connections. Sends every event to the right users. */
export class Hub {
  private readonly connections = new Map<string, Connection>();
  private readonly byUser = new Map<number, Set<Connection>>();
  private readonly eventHandlers = new Map<string, EventHandler>();
  private readonly openHandlers: ConnectionHandler[] = [];
  private readonly closeHandlers: ConnectionHandler[] = [];

  constructor(readonly io: Server) {}

  /** Adds a connection after its authentication. */
  add(connection: Connection): void {
    this.connections.set(connection.id, connection);
    const ofUser = this.byUser.get(connection.userId) ?? new Set();
    this.byUser.set(connection.userId, ofUser.add(connection));
    for (const [event, handler] of this.eventHandlers) this.listen(connection, event, handler);
    connection.socket.on('disconnect', () => this.remove(connection));
    for (const handler of this.openHandlers) handler(connection);
  }

  /** Handles an event from clients. Must be called before the service starts listening. */
  on(event: string, handler: EventHandler): void {
    this.eventHandlers.set(event, handler);
  }

  onOpen(handler: ConnectionHandler): void {
    this.openHandlers.push(handler);
  }

  onClose(handler: ConnectionHandler): void {
    this.closeHandlers.push(handler);
  }

  connectionsOf(userId: number): Connection[] {
    return [...(this.byUser.get(userId) ?? [])];
  }

  connection(id: string | undefined): Connection | undefined {
    return id ? this.connections.get(id) : undefined;
  }

  all(): Connection[] {
    return [...this.connections.values()];
  }

  /** Sends an event to all connections of a user. `except` leaves out the device that caused the event. */
  emit(userId: number, event: string, payload: unknown, except?: Origin): void {
    for (const connection of this.byUser.get(userId) ?? []) {
      if (!isOrigin(connection, except)) connection.socket.emit(event, payload);
    }
  }

  /** Sends an event to several users, each with a separate payload. Creates no payload for offline users. */
  emitEach(userIds: Iterable<number>, event: string, payloadFor: (userId: number) => unknown, except?: Origin): void {
    for (const userId of new Set(userIds)) {
      if (this.byUser.get(userId)?.size) this.emit(userId, event, payloadFor(userId), except);
    }
  }

  /** Tells the connections of a session that it has ended, and closes them. */
  endSession(sessionId: number): void {
    for (const connection of this.all()) {
      if (connection.sessionId !== sessionId) continue;
      connection.socket.emit('session:ended');
      connection.socket.disconnect(true);
    }
  }

  private listen(connection: Connection, event: string, handler: EventHandler): void {
    connection.socket.on(event, (...args: unknown[]) => {
      const last = args.at(-1);
      const reply = typeof last === 'function' ? (last as (answer: unknown) => void) : undefined;
      handler(connection, reply && args.length === 1 ? undefined : args[0], reply);
    });
  }

  private remove(connection: Connection): void {
    this.connections.delete(connection.id);
    const ofUser = this.byUser.get(connection.userId);
    ofUser?.delete(connection);
    if (!ofUser?.size) this.byUser.delete(connection.userId);
    for (const handler of this.closeHandlers) handler(connection);
  }
}

function isOrigin(connection: Connection, origin: Origin | undefined): boolean {
  if (!origin) return false;
  return origin.connectionId ? connection.id === origin.connectionId : connection.sessionId === origin.sessionId;
}
