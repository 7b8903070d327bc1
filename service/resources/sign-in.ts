/*
 * Turns an access token into a session, and tells a signed-in client who it is.
 */
import { ApiError } from '../http/api-error.ts';
import { readText } from '../http/read.ts';
import type { Service } from '../service.ts';

/** Exchange of the identity service's one-time token for a session, and who is signed in. */
export function registerSignIn(service: Service): void {
  // Public, because the caller has no session yet.
  service.publicRoute('POST /auth/exchange', ({ body, request }) => {
    const userId = service.sessions.useAccessToken(readText(body.access_token, 500));
    if (!userId) throw new ApiError(400, 'Ссылка для входа устарела, войдите ещё раз');
    return { token: service.sessions.start(userId, { userAgent: request.headers['user-agent'] }).token };
  });

  service.route('GET /me', ({ user, session }) => {
    session.updatedAt = new Date().toISOString();
    // Takes out what must not appear inside `user`. Any field added to the row later is sent to
    // the client unless it is also named here.
    const { settings, privacy, bans: _bans, onboardingSource: _source, ...person } = user;
    return { status: 200, data: { user: { ...person, emailPlain: user.email }, settings, privacy } };
  });
}
