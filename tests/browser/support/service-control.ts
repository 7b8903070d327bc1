import type { Fault } from '../../../service/control.ts';

/** Controls a running service: acts for people without an open page, and makes requests fail. */
export class ServiceControl {
  /** The codes that the service has printed to its console instead of sending them. */
  readonly codes: string[] = [];

  constructor(
    readonly url: string,
    readonly storageUrl: string,
  ) {}

  /** Sends a request as a person: `service.as('anna', 'POST /chats/3/messages', { text: 'Привет' })`. */
  as(login: string, call: string, body: object = {}): Promise<Record<string, unknown>> {
    const [method, path] = call.split(' ');
    return this.send('POST', 'as', { login, method, path, body });
  }

  async idOf(login: string): Promise<string> {
    const { data } = (await this.as(login, 'GET /me')) as { data: { user: { id: number } } };
    return String(data.user.id);
  }

  /** A new session of a person, for the phone shell or for the test's own requests. */
  async signIn(login: string): Promise<string> {
    const { token } = await this.send('POST', 'sign-in', { login });
    return String(token);
  }

  /** Delays, refuses or ignores the next requests to a path. */
  async disturb(fault: Fault): Promise<void> {
    await this.send('POST', 'faults', fault);
  }

  /** From now on, empty lists are null, and other empty fields are missing. Other services may answer like this. */
  async beSparse(): Promise<void> {
    await this.send('POST', 'be-sparse');
  }

  /** Sends chat lists over HTTP alone, where a test can change them. The socket would bring the true list. */
  async listOverHttpOnly(): Promise<void> {
    await this.disturb({ via: 'socket', method: 'GET', path: '^/chats(?:\\?|$)', status: 503, times: 999 });
  }

  /** Writes a row into a table of the service. Without a row, the stored one is deleted. */
  async put(table: string, key: string | number, row?: object): Promise<void> {
    await this.send('POST', 'rows', { table, key, row });
  }

  /** Sends a person a notification from the service itself. */
  async notify(login: string, news: { title: string; body?: string; actionUrl?: string }): Promise<void> {
    await this.send('POST', 'notify', { login, ...news });
  }

  /** Raises an alert in the name of the service. Resolves with its id. */
  async raiseAlert(login: string, alert: { title: string; content: string }): Promise<string> {
    return String((await this.send('POST', 'alerts', { login, ...alert })).id);
  }

  async withdrawAlert(id: string): Promise<void> {
    await this.send('POST', 'alerts', { id });
  }

  /** What a person has changed through the pages and devices of the test: "POST /chats/3/messages". */
  async changesBy(login: string): Promise<string[]> {
    const { changes } = (await this.send('GET', 'changes')) as { changes: string[] };
    return changes.filter((change) => change.startsWith(`${login} `)).map((change) => change.slice(login.length + 1));
  }

  async calm(): Promise<void> {
    await this.send('DELETE', 'faults');
  }

  /** Lets the delayed requests go on at once, or only the oldest ones. */
  async letGo(count?: number): Promise<void> {
    await this.send('POST', 'let-go', { count });
  }

  /** Closes the connections of one person, or of everybody. */
  async dropSockets(login?: string, times = 1): Promise<void> {
    await this.send('POST', 'drop-sockets', { login, times });
  }

  private async send(method: string, action: string, body?: object): Promise<Record<string, unknown>> {
    const response = await fetch(`${this.url}/__control/${action}`, {
      method,
      ...(body && { headers: { 'content-type': 'application/json' }, body: JSON.stringify(body) }),
    });
    const answer = (await response.json()) as Record<string, unknown>;
    if (!response.ok) throw new Error(`${action}: ${response.status} ${String(answer.message)}`);
    return answer;
  }
}
