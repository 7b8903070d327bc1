/*
 * Shows a user's sessions and ends either one of them or all except the current one. Each search
 * starts from the user's own sessions, so the id of another user's session counts as not found.
 */
import { notFound } from '../http/api-error.ts';
import { requireId } from '../http/read.ts';
import { type Service, setSessionCookie } from '../service.ts';
import type { SessionRow } from '../state/records.ts';

/** Lists the sessions of a user and ends them. */
export function registerSessions(service: Service): void {
  // Both calls are needed: the session list and the hub are told separately, and connected devices
  // are reached through the hub.
  const end = (session: SessionRow) => {
    service.sessions.end(session.id);
    service.hub.endSession(session.id);
  };

  service.route('GET /sessions', ({ user, session: own }) => {
    // `GET /me` writes `updatedAt` as ISO text, for which text order is time order, so the latest
    // session comes first.
    const sessions = service.sessions
      .ofUser(user.id)
      .sort((one, other) => other.updatedAt.localeCompare(one.updatedAt))
      .map(({ id, userAgent, transport, ip, city, country, updatedAt }) => {
        return { id, userAgent, transport, ip, city, country, updatedAt, current: id === own.id };
      });
    return { sessions };
  });

  service.route('DELETE /sessions/:sessionId', ({ user, session: own, params, reply }) => {
    const id = requireId(params.sessionId);
    const session = service.sessions.ofUser(user.id).find((one) => one.id === id);
    if (!session) throw notFound('Этот сеанс уже завершён');
    end(session);
    // This reply can change only the caller's cookie, so it does so only if the caller ended its
    // own session.
    if (session.id === own.id) setSessionCookie(reply, null);
  });

  service.route('DELETE /sessions', ({ user, session: own }) => {
    for (const session of service.sessions.ofUser(user.id)) if (session.id !== own.id) end(session);
  });

  // This service cannot locate addresses, so the client shows the session without a place.
  service.publicRoute('GET /lookup/:address', () => ({ data: { results: [] } }), { base: 'ip' });
}
