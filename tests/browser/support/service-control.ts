import type { Fault } from '../../../service/control.ts';

/** Steers a running service: acts for people who have no page open, and makes calls fail. */
export class ServiceControl {
  constructor(
    readonly url: string,
    readonly storageUrl: string,
  ) {}

  /** Runs a call as a person: `service.as('anna', 'POST /chats/3/messages', { text: 'Привет' })`. */
  as(login: string, call: string, body: object = {}): Promise<Record<string, unknown>> {
    const [method, path] = call.split(' ');
    return this.send('POST', 'as', { login, method, path, body });
  }

  /** A new session of a person, for the phone shell or for requests of a test's own. */
  async signIn(login: string): Promise<string> {
    const { token } = await this.send('POST', 'sign-in', { login });
    return String(token);
  }

  /** The next calls to a path are late, refused or never answered. */
  async disturb(fault: Fault): Promise<void> {
    await this.send('POST', 'faults', fault);
  }

  /** Puts a row into a table of the service, or takes it out without one. */
  async put(table: string, key: string | number, row?: object): Promise<void> {
    await this.send('POST', 'rows', { table, key, row });
  }

  /** Sends somebody a notification of the service itself. */
  async notify(login: string, news: { title: string; body?: string; actionUrl?: string }): Promise<void> {
    await this.send('POST', 'notify', { login, ...news });
  }

  /** Raises an alert of the service; resolves with its id. */
  async raiseAlert(login: string, alert: { title: string; content: string }): Promise<string> {
    return String((await this.send('POST', 'alerts', { login, ...alert })).id);
  }

  async withdrawAlert(id: string): Promise<void> {
    await this.send('POST', 'alerts', { id });
  }

  async calm(): Promise<void> {
    await this.send('DELETE', 'faults');
  }

  /** Cuts the connections of a person, or of all. */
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
