import type { FastifyInstance, FastifyReply, FastifyRequest, HTTPMethods } from 'fastify';
import { ChatStore } from './state/chat-store.ts';
import { ApiError } from './http/api-error.ts';
import { isRecord } from './http/read.ts';
import type { StorageHost } from './media/storage-host.ts';
import type { Hub, Origin } from './realtime/hub.ts';
import type { MessageRow, SessionRow, UserRow } from './state/records.ts';
import type { Sessions } from './state/sessions.ts';
import type { State } from './state/state.ts';

/** The paths of the calls on the API host. The web host forwards to the same paths. */
const BASES = {
  chat: '/v2/chat',
  profile: '/v2/profile',
  products: '/v2',
  ip: '/v2/ip',
  notices: '/v2/system-notices',
  host: '',
} as const;

interface RouteOptions {
  base?: keyof typeof BASES;
}

/** A call that also works without a signed-in user. */
export interface PublicCall {
  viewer: UserRow | null;
  session: SessionRow | null;
  params: Record<string, string>;
  query: Record<string, string | undefined>;
  body: Record<string, unknown>;
  request: FastifyRequest;
  reply: FastifyReply;
}

/** A call by a signed-in user. */
export interface Call extends PublicCall {
  user: UserRow;
  session: SessionRow;
  /** The device that sent the call. To leave it out of events, use `hub.emit(…, call.origin)`. */
  origin: Origin;
}

type Answer = unknown;

/** Passed to every resource. Contains the storage, the connections and the files, and registers calls. */
export class Service {
  readonly chats: ChatStore;
  /** Called for every new message in a chat. Bots use this to answer, and pushes are sent. */
  readonly messageHandlers: ((message: MessageRow) => void)[] = [];

  constructor(
    readonly app: FastifyInstance,
    readonly state: State,
    readonly sessions: Sessions,
    readonly hub: Hub,
    /** The folder for uploaded files. */
    readonly filesDir: string,
    /** The address for uploads of large files. */
    readonly storage: StorageHost,
  ) {
    this.chats = new ChatStore(state);
  }

  get users(): Map<number, UserRow> {
    return this.state.table('users');
  }

  /** Adds a call for signed-in users, such as "POST /chats/:chatId/read". The answer is JSON, `{}` by default. */
  route(pattern: string, handler: (call: Call) => Answer | Promise<Answer>, options: RouteOptions = {}): void {
    this.publicRoute(
      pattern,
      (call) => {
        const { viewer, session, request } = call;
        if (!viewer || !session) throw new ApiError(401, 'Unauthorized');
        if (viewer.bans?.length) {
          return call.reply
            .code(423)
            .send({ message: 'Аккаунт заблокирован', data: { blocked: true, bans: viewer.bans } });
        }
        const connectionId = request.headers['x-service-connection'];
        const origin = { sessionId: session.id, connectionId: this.hub.connection(String(connectionId))?.id };
        return handler({ ...call, user: viewer, session, origin });
      },
      options,
    );
  }

  /** Adds a call that also works without a session. */
  publicRoute(
    pattern: string,
    handler: (call: PublicCall) => Answer | Promise<Answer>,
    { base = 'chat' }: RouteOptions = {},
  ): void {
    const [method, path] = pattern.split(' ') as [HTTPMethods, string];
    this.app.route({
      method,
      url: BASES[base] + path,
      handler: async (request, reply) => {
        const session = this.sessionOf(request) ?? null;
        const viewer = (session && this.users.get(session.userId)) ?? null;
        const answer = await handler({
          viewer,
          session,
          params: request.params as Record<string, string>,
          query: request.query as Record<string, string | undefined>,
          body: isRecord(request.body) ? request.body : {},
          request,
          reply,
        });
        if (method !== 'GET') this.state.changed();
        return reply.sent || answer === reply ? reply : (answer ?? {});
      },
    });
  }

  sessionOf(request: { headers: Record<string, string | string[] | undefined> }): SessionRow | undefined {
    return this.sessions.find(readToken(request.headers));
  }
}

/** The session token of a request: the bearer token of the phone shell, or else the browser's cookie. */
export function readToken(headers: Record<string, string | string[] | undefined>): string | undefined {
  const bearer = /^Bearer\s+(\S+)$/i.exec(String(headers.authorization ?? ''))?.[1];
  return bearer ?? /(?:^|;\s*)TavToken=([^;]+)/.exec(String(headers.cookie ?? ''))?.[1];
}

const COOKIE_AGE_S = 365 * 24 * 3600;

/** Sets the session cookie in a browser. Scripts cannot read it. */
export function setSessionCookie(reply: FastifyReply, token: string | null): void {
  const age = token ? COOKIE_AGE_S : 0;
  reply.header('Set-Cookie', `TavToken=${token ?? ''}; Path=/; Max-Age=${age}; HttpOnly; SameSite=Lax`);
}
