/*
 * Lets devices make API calls over a socket and receive events there. The handshake checks the
 * token, then the connection joins the hub, which attaches the registered event handlers. Each
 * `api:request` is turned into an internal HTTP request with the same token, so routes, hooks and
 * error answers are shared with HTTP. Resources must therefore be registered before a device
 * connects.
 */
import type { Server, Socket } from 'socket.io';
import type { Control } from '../control.ts';
import { isRecord, readText } from '../http/read.ts';
import { readToken, type Service } from '../service.ts';
import type { SessionRow } from '../state/records.ts';

/**
 * `missingRoute` carries this code at the top level and inside `data`, the two places that
 * `runRequest` copies into a socket answer.
 */
const ROUTE_MISSING = 'CHAT_API_ROUTE_NOT_FOUND';

/** Accepts signed-in devices. Answers `api:request` by running the same route as for HTTP. */
export function serveSockets(io: Server, service: Service, control: Control | undefined): void {
  /** A locked account keeps its sessions, so that its pages can tell why. They hear nothing more. */
  const findSession = (token: string | undefined): SessionRow | undefined => {
    const session = service.sessions.find(token);
    return session && service.users.get(session.userId)?.bans?.length ? undefined : session;
  };

  // Calling `next` without an error accepts the handshake.
  io.use((socket, next) => next(findSession(tokenOf(socket)) ? undefined : new Error('Unauthorized')));

  io.on('connection', (socket) => {
    const token = tokenOf(socket);
    const session = findSession(token);
    // The session is looked up again, because it may have ended or been locked since the
    // handshake.
    if (!session || !token) return void socket.disconnect(true);
    const deviceId = readText(socket.handshake.auth.deviceId, 100) || undefined;
    const appVersion = readText(socket.handshake.auth.appVersion, 100) || undefined;
    Object.assign(session, { deviceId, updatedAt: new Date().toISOString() });

    service.hub.add({
      id: socket.id,
      userId: session.userId,
      sessionId: session.id,
      deviceId,
      appVersion,
      active: false,
      lastPingAt: Date.now(),
      socket,
    });

    socket.on('api:request', async (request: unknown, acknowledge: unknown) => {
      // Without an acknowledge function there is no way to answer, so the request is not run at
      // all.
      if (typeof acknowledge !== 'function' || !isRecord(request)) return;
      // Upper case matters, because `runRequest` compares with `GET` to decide on a payload.
      const method = readText(request.method, 10).toUpperCase() || 'GET';
      const path = readText(request.path, 10_000);
      // Exists only when the service was started with `control`. A drop leaves the client without
      // an answer, and a status refuses the call before its route runs.
      const fault = await control?.meet('socket', method, path, service.users.get(session.userId)?.login);
      if (fault?.drop) return;
      if (fault?.status) return void acknowledge({ ok: false, status: fault.status, message: fault.message });
      try {
        acknowledge(await runRequest(service, socket, token, { method, path, body: request.body }));
      } catch (error) {
        // The service has been closed, so nobody waits for the answer.
        if (!isRecord(error) || error.code !== 'FST_ERR_REOPENED_CLOSE_SERVER') throw error;
      }
    });
  });
}

interface SocketRequest {
  method: string;
  path: string;
  body: unknown;
}

/**
 * `inject` passes the request through Fastify without a network connection. The connection header
 * lets `Service.route` work out the origin, so that events can leave out the device that made the
 * call. A path such as `chats` becomes `/v2/chat/chats`.
 */
async function runRequest(service: Service, socket: Socket, token: string, request: SocketRequest) {
  const { method, path, body } = request;
  const { host, origin } = socket.handshake.headers;
  const response = await service.app.inject({
    method: method as 'GET',
    url: `/v2/chat${path.startsWith('/') ? '' : '/'}${path}`,
    headers: {
      host,
      ...(origin && { origin }),
      authorization: `Bearer ${token}`,
      'x-service-connection': socket.id,
    },
    ...(method !== 'GET' && { payload: isRecord(body) ? body : {} }),
  });
  const data: unknown = parse(response.body);
  if (response.statusCode < 400) return { ok: true, data };
  const record = isRecord(data) ? data : {};
  // An account locked after connecting gets `ok: false`, status 423 and the bans in `data`,
  // because the route checks them on every call.
  return { ok: false, status: response.statusCode, message: record.message, code: record.code, data: record.data };
}

function parse(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    return {}; // an empty answer, or a file that only HTTP can transfer
  }
}

function tokenOf(socket: Socket): string | undefined {
  const fromShell = readText(socket.handshake.auth.token, 500);
  // `||` rather than `??`, so that an empty token also falls back to the bearer header or cookie.
  return fromShell || readToken(socket.handshake.headers);
}

/** The answer to unknown calls. After this answer over the socket, the client tries HTTP. */
export const missingRoute = { message: 'Не найдено', code: ROUTE_MISSING, data: { code: ROUTE_MISSING } };
