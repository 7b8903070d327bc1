import type { FastifyInstance } from 'fastify';
import { ApiError, badRequest } from './http/api-error.ts';
import { isRecord, readCount, readText } from './http/read.ts';
import { notifyUser } from './notifications/inbox.ts';
import { alerts, raiseSystemAlert, withdrawAlert } from './notifications/live-alerts.ts';
import { type Service, setSessionCookie } from './service.ts';

/** A fault for the next matching calls: answered late, refused, or not answered at all. */
export interface Fault {
  /** Only calls by this way; both by default. */
  via?: 'http' | 'socket';
  method?: string;
  /** Regular expression for the path without its base. */
  path: string;
  /** How many calls it meets; 1 by default. */
  times?: number;
  delayMs?: number;
  status?: number;
  message?: string;
  drop?: boolean;
}

/** Lets tests steer the service. Mounted only on request, never by `npm start`. */
export class Control {
  private faults: Fault[] = [];

  add(fault: Fault): void {
    this.faults.push({ ...fault, times: fault.times ?? 1 });
  }

  clear(): void {
    this.faults = [];
  }

  /** Waits out the delay of the first fault that matches a call, and returns it. */
  async meet(via: 'http' | 'socket', method: string, path: string): Promise<Fault | undefined> {
    const bare = path.replace(/^\/(?:v2|api)(?:\/chat)?/, '');
    const fault = this.faults.find(
      (one) =>
        (one.times ?? 0) > 0 &&
        (!one.via || one.via === via) &&
        (!one.method || one.method === method) &&
        new RegExp(one.path).test(bare),
    );
    if (!fault) return undefined;
    fault.times = (fault.times ?? 1) - 1;
    if (fault.delayMs) await new Promise((resolve) => setTimeout(resolve, fault.delayMs));
    return fault;
  }
}

export function mountControl(app: FastifyInstance, service: Service, control: Control): void {
  app.addHook('onRequest', async (request, reply) => {
    if (request.url.startsWith('/__control') || request.headers['x-service-connection']) return;
    const fault = await control.meet('http', request.method, request.url);
    if (fault?.drop) {
      request.raw.socket.destroy();
      return reply.hijack();
    }
    if (fault?.status) throw new ApiError(fault.status, fault.message ?? 'Сбой по заказу теста');
  });

  app.post('/__control/faults', async (request) => {
    if (!isRecord(request.body) || typeof request.body.path !== 'string') throw badRequest('path?');
    control.add(request.body as unknown as Fault);
    return {};
  });

  app.delete('/__control/faults', async () => {
    control.clear();
    return {};
  });

  const userOf = (login: unknown) => {
    const user = [...service.users.values()].find((one) => one.login === readText(login).toLowerCase());
    if (!user) throw badRequest(`Нет аккаунта ${readText(login)}`);
    return user;
  };

  /** Signs in without the identity page: the cookie for a browser, the token for the phone shell. */
  app.post('/__control/sign-in', async (request, reply) => {
    const user = userOf(isRecord(request.body) ? request.body.login : '');
    const { token } = service.sessions.start(user.id, { userAgent: request.headers['user-agent'] });
    setSessionCookie(reply, token);
    return { token, userId: user.id };
  });

  /** Runs any call as another person: {login, method, path, body}. */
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

  /** Puts a row into a table, or takes it out without one: announcements, screens, whatever no call creates. */
  app.post('/__control/rows', async (request) => {
    const { table, key, row } = isRecord(request.body) ? request.body : {};
    if (typeof key !== 'string' && typeof key !== 'number') throw badRequest('key?');
    const rows = service.state.table<string | number, unknown>(readText(table));
    if (row === undefined) rows.delete(key);
    else rows.set(key, row);
    return {};
  });

  /** Tells somebody something in the name of the service. */
  app.post('/__control/notify', async (request) => {
    const { login, title, body, actionUrl } = isRecord(request.body) ? request.body : {};
    const news = { title: readText(title), body: readText(body), actionUrl: readText(actionUrl) || undefined };
    return { id: notifyUser(service, userOf(login), news).id };
  });

  /** Raises an alert of the service, for one person or without a login for everybody; with an id, withdraws that one. */
  app.post('/__control/alerts', async (request) => {
    const { id, login, title, content } = isRecord(request.body) ? request.body : {};
    const known = alerts(service).get(readText(id));
    if (known) withdrawAlert(service, known);
    if (id) return {};
    const recipientId = login ? userOf(login).id : undefined;
    return { id: raiseSystemAlert(service, { recipientId, title: readText(title), content: readText(content) }).id };
  });

  /** Drops the connections of a person (or of all), `times` in a row, 300 ms apart. */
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
