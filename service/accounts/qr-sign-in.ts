/*
 * Keeps sign-in requests in memory and lets a device without a session obtain one through them. A
 * request opened by the new device stays pending until a signed-in user approves it, and the new
 * device then collects the session with its verifier. A request opened by a signed-in device
 * already has its user, so the first caller with the verifier or the pairing code gets the
 * session. Both paths end in `collect`, the one place here that starts sessions.
 */
import { createHash, randomBytes, randomInt, timingSafeEqual } from 'node:crypto';
import { TryLimit } from './try-limit.ts';
import { ApiError, badRequest, forbidden, notFound } from '../http/api-error.ts';
import { readText } from '../http/read.ts';
import { type PublicCall, type Service, setSessionCookie } from '../service.ts';

const LIFETIME_MS = 3 * 60_000;
/**
 * Ended requests can be found for at least this long, so a device that still asks learns how its
 * request ended instead of getting a 404.
 */
const KEPT_AFTER_END_MS = 10 * 60_000;
const WRONG_CODES = 10;
const WRONG_CODES_WINDOW_MS = 10 * 60_000;
/**
 * The signs are upper case because both lookups convert the typed code to upper case. I, O, 0 and
 * 1 are absent, so they cannot be mistaken for each other.
 */
const CODE_SIGNS = 'ABCDEFGHJKLMNPQRSTUVWXYZ23456789';
const CODE_LENGTH = 10;

interface QrRequest {
  requestId: string;
  pairingCode: string;
  verifierHash: string;
  deviceName: string;
  expiresAt: number;
  /**
   * This is the stored state only. Code that must respect the time limit has to read it through
   * `statusOf`, because expiry is never written here.
   */
  status: 'pending' | 'authenticated' | 'consumed' | 'denied';
  /** Set when a signed-in device created the request. Such a request is approved from the start. */
  openedBy?: number;
  /** The user whose session the new device gets. */
  userId?: number;
}

/** Signs in a new device without a password, with the help of a signed-in one. */
export function registerQrSignIn(service: Service): void {
  const requests = new Map<string, QrRequest>();
  const wrongCodes = new TryLimit(WRONG_CODES, WRONG_CODES_WINDOW_MS);

  const open = (body: Record<string, unknown>, openedBy?: number) => {
    const verifierHash = readText(body.verifierHash, 100);
    // `proves` relies on this form: timingSafeEqual throws when the lengths differ, and the digest
    // it computes is 64 lower-case hex digits.
    if (!/^[0-9a-f]{64}$/.test(verifierHash)) throw badRequest('Неверный запрос входа');
    // Old requests are removed only when a new one is opened. One opened at minute 0 expires at
    // minute 3 and can be removed after minute 13.
    for (const [id, { expiresAt }] of requests) if (expiresAt + KEPT_AFTER_END_MS < Date.now()) requests.delete(id);
    const request: QrRequest = {
      requestId: randomBytes(24).toString('base64url'),
      pairingCode: Array.from({ length: CODE_LENGTH }, () => CODE_SIGNS[randomInt(CODE_SIGNS.length)]).join(''),
      verifierHash,
      deviceName: readText(body.deviceName, 160),
      expiresAt: Date.now() + LIFETIME_MS,
      status: 'pending',
      openedBy,
      userId: openedBy,
    };
    requests.set(request.requestId, request);
    return viewOf(request);
  };

  const find = (id: unknown): QrRequest => {
    const request = requests.get(readText(id, 64));
    if (!request) throw notFound('Запрос на вход не найден или устарел');
    return request;
  };

  /** Returns the session once. Later requests learn that it was already used. */
  const collect = (request: QrRequest, { body, request: http, reply }: PublicCall) => {
    const status = statusOf(request);
    // A request opened by a signed-in device never goes through the approval route, so for it
    // "pending" is enough.
    const ready = status === 'authenticated' || (status === 'pending' && request.openedBy !== undefined);
    if (!ready || !request.userId) return { status };
    // The state changes before the session starts, and nothing is awaited since the check above.
    // Two calls therefore cannot both collect the same request.
    request.status = 'consumed';
    const { token } = service.sessions.start(request.userId, {
      transport: readText(body.deviceName, 160) || request.deviceName,
      userAgent: http.headers['user-agent'],
      ip: http.ip,
    });
    setSessionCookie(reply, token);
    return { status: 'authenticated', token };
  };

  service.publicRoute('POST /auth/qr/start', ({ body }) => open(body));
  service.route('POST /auth/qr/authorized/start', ({ body, user }) => open(body, user.id));

  service.publicRoute('POST /auth/qr/status', (call) => {
    const request = find(call.body.requestId);
    if (!proves(readText(call.body.verifier, 128), request)) throw forbidden('Этот код создан для другого устройства');
    return collect(request, call);
  });

  service.publicRoute('POST /auth/qr/exchange-code', (call) => {
    const { ip } = call.request;
    // This comes before the search, so a blocked address cannot learn whether a further guess
    // would have been right.
    wrongCodes.check(ip);
    const code = readText(call.body.pairingCode, 20).toUpperCase();
    // The `openedBy` test matters: without it, the code of a request that a new device opened
    // would be enough to collect the session once it is approved, with no verifier.
    const request = [...requests.values()].find((one) => one.openedBy && one.pairingCode === code);
    if (!request) {
      wrongCodes.fail(ip);
      throw notFound('Код уже использован или недействителен');
    }
    return collect(request, call);
  });

  service.route('GET /auth/qr/requests/:requestId', ({ params }) => viewOf(find(params.requestId)));

  service.route('GET /auth/qr/code/:pairingCode', ({ params, user }) => {
    const who = `user:${user.id}`;
    // The prefix keeps the counts of users apart from those of addresses, as both live in the same
    // `TryLimit`.
    wrongCodes.check(who);
    const code = readText(params.pairingCode).toUpperCase();
    const request = [...requests.values()].find((one) => one.pairingCode === code);
    if (request) return viewOf(request);
    wrongCodes.fail(who);
    throw notFound('Код не найден или устарел');
  });

  service.route('POST /auth/qr/approve', ({ body, user }) => {
    const request = find(body.requestId);
    // A second approval fails here, so a later user cannot replace the one who approved first.
    // Expired and denied requests are refused in the same way.
    if (request.openedBy || statusOf(request) !== 'pending') {
      throw new ApiError(409, 'Этот запрос уже обработан или устарел');
    }
    Object.assign(request, { status: 'authenticated', userId: user.id });
  });

  service.route('POST /auth/qr/deny', ({ body, user }) => {
    const request = find(body.requestId);
    if (request.openedBy && request.openedBy !== user.id) throw forbidden();
    // Denying after the approval still works as long as the session has not been collected. A
    // consumed request keeps its state, because its session already exists.
    if (request.status !== 'consumed') request.status = 'denied';
  });
}

/**
 * Expiry covers approved requests too: one approved at minute 2 but not collected by minute 3 is
 * lost. Consumed and denied requests keep their state, so the device still learns the outcome.
 */
const statusOf = ({ status, expiresAt }: QrRequest) =>
  expiresAt < Date.now() && (status === 'pending' || status === 'authenticated') ? 'expired' : status;

function viewOf(request: QrRequest) {
  const { requestId, pairingCode, expiresAt, deviceName } = request;
  return { requestId, pairingCode, expiresAt, deviceName, status: statusOf(request) };
}

/** Only the device that created the verifier knows it, or a device that has scanned its code. */
function proves(verifier: string, { verifierHash }: QrRequest): boolean {
  const hash = createHash('sha256').update(verifier).digest('hex');
  return timingSafeEqual(Buffer.from(hash), Buffer.from(verifierHash));
}
