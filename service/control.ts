import type { FastifyInstance } from 'fastify';
import { ApiError, badRequest } from './http/api-error.ts';
import { isRecord, readCount, readText } from './http/read.ts';
import { notifyUser } from './notifications/inbox.ts';
import { alerts, raiseSystemAlert, withdrawAlert } from './notifications/live-alerts.ts';
import { type Service, setSessionCookie } from './service.ts';
import { sparse } from './testing/sparse-answers.ts';

/** A fault for the next matching calls: a late answer, a refusal or no answer. */
export interface Fault {
  /** Affects only calls over this transport. By default, both. */
  via?: 'http' | 'socket';
  /** Affects only calls of this person. By default, of everybody. */
  login?: string;
  method?: string;
  /** A regular expression for the path without its base. */
  path: string;
  /** How many calls are affected. 1 by default. */
  times?: number;
  delayMs?: number;
  status?: number;
  message?: string;
  drop?: boolean;
}

/** Lets tests control the service. Only active on request, and never with `npm start`. */
export class Control {
  /** All successful calls that have changed something, as "login METHOD /path". */
  readonly changes: string[] = [];
  /** Whether answers and events leave out what is empty, as other services do. */
  isSparse = false;
  private faults: Fault[] = [];
  /** The delayed calls: their timers, and the functions that let them go on. */
  private readonly delays = new Map<NodeJS.Timeout, () => void>();

  add(fault: Fault): void {
    this.faults.push({ ...fault, times: fault.times ?? 1 });
  }

  clear(): void {
    this.faults = [];
  }

  /** Drops the delayed calls. Without this, they would reach a service that is closed. */
  close(): void {
    for (const delay of this.delays.keys()) clearTimeout(delay);
  }

  /** Lets the delayed calls go on at once, or only the oldest ones. */
  letGo(count = Infinity): void {
    for (const [timer, goOn] of [...this.delays].slice(0, count)) {
      this.delays.delete(timer);
      goOn();
    }
  }

  /** Finds the first fault for a call, waits for its delay and returns it. */
  async meet(via: 'http' | 'socket', method: string, path: string, login?: string): Promise<Fault | undefined> {
    const bare = path.replace(/^\/(?:v2|api)(?:\/chat)?/, '');
    const fault = this.faults.find(
      (one) =>
        (one.times ?? 0) > 0 &&
        (!one.via || one.via === via) &&
        (!one.login || one.login === login) &&
        (!one.method || one.method === method) &&
        new RegExp(one.path).test(bare),
    );
    if (!fault) return undefined;
    fault.times = (fault.times ?? 1) - 1;
    if (fault.delayMs) {
      await new Promise<void>((resolve) => {
        const timer = setTimeout(() => {
          this.delays.delete(timer);
          resolve();
        }, fault.delayMs);
        this.delays.set(timer, resolve);
      });
    }
    return fault;
  }
}

export function mountControl(app: FastifyInstance, service: Service, control: Control): void {
  app.addHook('onRequest', async (request, reply) => {
    if (request.url.startsWith('/__control') || request.headers['x-service-connection']) return;
    const { login } = service.users.get(service.sessionOf(request)?.userId ?? 0) ?? {};
    const fault = await control.meet('http', request.method, request.url, login);
    if (fault?.drop) {
      request.raw.socket.destroy();
      return reply.hijack();
    }
    if (fault?.status) throw new ApiError(fault.status, fault.message ?? 'Сбой по заказу теста');
  });

  app.addHook('onResponse', async (request, reply) => {
    const { method, url, headers } = request;
    const isByTest = headers['x-service-connection'] === 'control';
    if (method === 'GET' || method === 'OPTIONS' || reply.statusCode >= 400 || isByTest) return;
    const user = service.users.get(service.sessionOf(request)?.userId ?? 0);
    if (user) control.changes.push(`${user.login} ${method} ${url.replace(/^\/(?:v2|api)(?:\/chat)?/, '')}`);
  });

  const { hub } = service;
  const emit = hub.emit.bind(hub);
  hub.emit = (userId, event, payload, except) =>
    emit(userId, event, control.isSparse ? sparse(payload) : payload, except);
  app.addHook('preSerialization', async ({ headers }, _reply, payload) =>
    control.isSparse && headers['x-service-connection'] !== 'control' ? sparse(payload) : payload,
  );
  app.post('/__control/be-sparse', async () => {
    control.isSparse = true;
    return {};
  });

  app.get('/__control/changes', async () => ({ changes: control.changes }));

  app.post('/__control/faults', async (request) => {
    if (!isRecord(request.body) || typeof request.body.path !== 'string') throw badRequest('path?');
    control.add(request.body as unknown as Fault);
    return {};
  });

  app.delete('/__control/faults', async () => {
    control.clear();
    return {};
  });

  app.post('/__control/let-go', async (request) => {
    control.letGo(readCount(isRecord(request.body) && request.body.count, Infinity, Infinity));
    return {};
  });

  const userOf = (login: unknown) => {
    const user = [...service.users.values()].find((one) => one.login === readText(login).toLowerCase());
    if (!user) throw badRequest(`Нет аккаунта ${readText(login)}`);
    return user;
  };

  /** Signs in without the identity page. A browser gets a cookie, the phone shell a token. */
  app.post('/__control/sign-in', async (request, reply) => {
    const user = userOf(isRecord(request.body) ? request.body.login : '');
    const { token } = service.sessions.start(user.id, { userAgent: request.headers['user-agent'] });
    setSessionCookie(reply, token);
    return { token, userId: user.id };
  });

  /** Runs a call as another user: {login, method, path, body}. */
  app.post('/__control/as', async (request, reply) => {
    const body = isRecord(request.body) ? request.body : {};
    const { token, session } = service.sessions.start(userOf(body.login).id);
    const response = await app.inject({
      method: (readText(body.method) || 'POST') as 'POST',
      url: `/v2/chat${readText(body.path)}`,
      headers: { authorization: `Bearer ${token}`, 'x-service-connection': 'control' },
      payload: isRecord(body.body) ? body.body : {},
    });
    service.sessions.end(session.id);
    return reply
      .code(response.statusCode)
      .type('application/json')
      .send(response.body || '{}');
  });

  /** Writes a row of a table, or deletes it without `row`. For data that no call creates, such as announcements. */
  app.post('/__control/rows', async (request) => {
    const { table, key, row } = isRecord(request.body) ? request.body : {};
    if (typeof key !== 'string' && typeof key !== 'number') throw badRequest('key?');
    const rows = service.state.table<string | number, unknown>(readText(table));
    if (row === undefined) rows.delete(key);
    else rows.set(key, row);
    return {};
  });

  /** Sends a notification from the service to a user. */
  app.post('/__control/notify', async (request) => {
    const { login, title, body, actionUrl } = isRecord(request.body) ? request.body : {};
    const news = { title: readText(title), body: readText(body), actionUrl: readText(actionUrl) || undefined };
    return { id: notifyUser(service, userOf(login), news).id };
  });

  /** Sends an alert from the service to one user, or without a login to all users. With an id, removes that alert. */
  app.post('/__control/alerts', async (request) => {
    const { id, login, title, content } = isRecord(request.body) ? request.body : {};
    const known = alerts(service).get(readText(id));
    if (known) withdrawAlert(service, known);
    if (id) return {};
    const recipientId = login ? userOf(login).id : undefined;
    return { id: raiseSystemAlert(service, { recipientId, title: readText(title), content: readText(content) }).id };
  });

  /** Closes the connections of one user or all users. Repeats this `times` times, every 300 ms. */
  app.post('/__control/drop-sockets', async (request) => {
    const body = isRecord(request.body) ? request.body : {};
    const userId = body.login ? userOf(body.login).id : undefined;
    const times = readCount(body.times, 1, 100);
    for (let round = 0; round < times; round += 1) {
      for (const { socket, userId: owner } of service.hub.all()) {
        if (userId === undefined || owner === userId) socket.conn.close();
      }
      if (round < times - 1) await new Promise((resolve) => setTimeout(resolve, 300));
    }
    return {};
  });
}
