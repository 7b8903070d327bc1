/*
 * Turns a one-time access token into a session and gives the client the signed-in user's own data.
 * The exchange is public because the caller has no session yet; the other two routes work on the
 * user and session found for the call.
 */
import { PRIVACY_DEFAULTS } from '../people/privacy.ts';
import { ApiError } from '../http/api-error.ts';
import { readText } from '../http/read.ts';
import type { Service } from '../service.ts';
import { meOf } from '../people/user-view.ts';

/** Exchanges the one-time token of the identity service for a session, and returns the signed-in user. */
export function registerSignIn(service: Service): void {
  service.publicRoute('POST /auth/exchange', ({ body, request }) => {
    const userId = service.sessions.useAccessToken(readText(body.access_token, 500));
    if (!userId) throw new ApiError(400, 'Ссылка для входа устарела, войдите ещё раз');
    return {
      token: service.sessions.start(userId, { userAgent: request.headers['user-agent'], ip: request.ip }).token,
    };
  });

  service.route('GET /me', ({ user, session }) => {
    // `GET /sessions` sorts by this time, so loading the profile moves the session to the top of
    // that list.
    session.updatedAt = new Date().toISOString();
    const privacy = { ...PRIVACY_DEFAULTS, ...user.privacy };
    return { status: 200, data: { user: meOf(service, user), settings: user.settings, privacy } };
  });

  service.route(
    'GET /checkSession',
    ({ user, session: { id, createdAt, updatedAt, userAgent } }) => {
      // Only these four session fields are returned, so a new field of the row stays on the server
      // until it is added here.
      return { user: meOf(service, user), session: { id, createdAt, updatedAt, userAgent } };
    },
    { base: 'profile' },
  );
}
