import { io, type Socket } from 'socket.io-client';
import { isRecord } from '../http/read.ts';
import { startService } from '../server.ts';
import type { Service } from '../service.ts';
import type { chatFor } from '../chats/chat-view.ts';
import type { messageFor } from '../messages/message-view.ts';

const WAIT_MS = 5000;

/** The content of answers and events. Each contains only some of these fields. */
interface Payload {
  chat: ReturnType<typeof chatFor>;
  chats: ReturnType<typeof chatFor>[];
  message: ReturnType<typeof messageFor> & { parentCommentCount?: number; deletedForMe?: boolean };
  messages: ReturnType<typeof messageFor>[];
  prevCursor: string | null;
  chatId: number;
  userId: number;
  messageId: number;
  unreadCount: number;
  [field: string]: unknown;
}

/** A running service without users. */
export async function startTestService() {
  const running = await startService({ port: 0, dataDir: null, distDir: 'dist', control: true, demo: false });
  const clients: TestClient[] = [];

  /** Connects another device of a user. */
  const connect = async (userId: number): Promise<TestClient> => {
    const { token } = running.service.sessions.start(userId);
    const client = new TestClient(running.url, userId, token);
    clients.push(client);
    await client.opened();
    return client;
  };

  return {
    ...running,
    connect,
    /** Creates a user with one device. */
    join: (login: string) => connect(addUser(running.service, login)),
    close: async () => {
      for (const client of clients) client.socket.disconnect();
      await running.close();
    },
  };
}

export type TestService = Awaited<ReturnType<typeof startTestService>>;

export function addUser(service: Service, login: string): number {
  const id = service.state.nextId('user');
  const username = login.charAt(0).toUpperCase() + login.slice(1);
  const createdAt = new Date().toISOString();
  service.users.set(id, { id, username, login, statuses: [], settings: {}, privacy: {}, createdAt });
  return id;
}

/** A device that connects like the client. Sends calls over the socket and records all events. */
export class TestClient {
  readonly socket: Socket;
  readonly events: { name: string; payload: Payload }[] = [];
  private readonly waiting = new Set<() => void>();

  constructor(
    private readonly url: string,
    readonly userId: number,
    private readonly token: string,
  ) {
    this.socket = io(url, { path: '/v2/chat/socket.io', auth: { token }, transports: ['websocket'], forceNew: true });
    this.socket.onAny((name: string, payload: Payload) => {
      this.events.push({ name, payload });
      for (const check of this.waiting) check();
    });
  }

  opened(): Promise<void> {
    return new Promise((resolve, reject) => {
      this.socket.once('connect', resolve);
      this.socket.once('connect_error', reject);
    });
  }

  /** Runs a call over the socket. A refusal is thrown with its `status` and `message`. */
  async call(request: string, body: object = {}): Promise<Payload> {
    const [method, path] = request.split(' ');
    const answer: unknown = await this.socket.timeout(WAIT_MS).emitWithAck('api:request', { method, path, body });
    if (!isRecord(answer)) throw new Error('no answer');
    if (!answer.ok) throw Object.assign(new Error(), answer);
    return answer.data as Payload;
  }

  /** Like `call`, over HTTP. */
  async fetch(request: string, body?: object): Promise<{ status: number; data: Payload }> {
    const [method, path] = request.split(' ');
    const response = await fetch(`${this.url}/v2/chat${path}`, {
      method,
      headers: { authorization: `Bearer ${this.token}`, ...(body && { 'content-type': 'application/json' }) },
      ...(body && { body: JSON.stringify(body) }),
    });
    return { status: response.status, data: (await response.json()) as Payload };
  }

  /** Waits for the next matching event. Earlier events count too, and each one is returned only once. */
  event(name: string, fits: (payload: Payload) => boolean = () => true): Promise<Payload> {
    return new Promise((resolve, reject) => {
      const check = () => {
        const index = this.events.findIndex((event) => event.name === name && fits(event.payload));
        const [found] = index < 0 ? [] : this.events.splice(index, 1);
        if (!found) return;
        stop();
        resolve(found.payload);
      };
      const stop = () => {
        clearTimeout(timer);
        this.waiting.delete(check);
      };
      const timer = setTimeout(() => {
        stop();
        reject(new Error(`no ${name} within ${WAIT_MS} ms; heard: ${this.events.map((one) => one.name).join(', ')}`));
      }, WAIT_MS);
      this.waiting.add(check);
      check();
    });
  }

  /** All events with this name so far. Waits until pending events have arrived. */
  async heard(name: string): Promise<Payload[]> {
    await this.call('GET /chats');
    return this.events.filter((event) => event.name === name).map((event) => event.payload);
  }
}
