import { randomUUID } from 'node:crypto';
import { generateRequestDetails, type PushSubscription } from 'web-push';
import { fetchOutside } from '../http/fetch-outside.ts';
import type { Service } from '../service.ts';
import { dropPushToken, type PushTokenRow, pushTokensOf } from './push-tokens.ts';
import { vapidKeys } from './vapid-keys.ts';

const TIMEOUT_MS = 10_000;
const LIFETIME_S = 86_400;
const CONTACT = 'mailto:push@tavo.example';

export interface Push {
  /** Ids and texts. The client's code for reading pushes lists them. */
  data: Record<string, string | number | boolean | undefined>;
  notification?: { title?: string; body?: string };
  /** How long the browser's vendor keeps the push for an offline device. One day by default. */
  lifetimeS?: number;
}

/** The result of a push on one device. */
interface PushResult {
  provider: PushTokenRow['provider'];
  ok: boolean;
  status?: number;
  error?: string;
}

/** Sends a push to all devices of a user, or only to those that `admit` accepts. Never fails. */
export function sendPush(
  service: Service,
  userId: number,
  { data, notification, lifetimeS = LIFETIME_S }: Push,
  admit: (token: PushTokenRow) => boolean = () => true,
): Promise<PushResult[]> {
  const content = JSON.stringify({
    talchatWebPush: '1',
    data: { notificationId: randomUUID(), recipientUserId: String(userId), ...data },
    notification,
  });
  return Promise.all(
    pushTokensOf(service, userId)
      .filter(admit)
      .map((token) => sendTo(service, token, { content, lifetimeS })),
  );
}

interface Parcel {
  content: string;
  lifetimeS: number;
}

async function sendTo(service: Service, row: PushTokenRow, parcel: Parcel): Promise<PushResult> {
  const { provider, token } = row;
  if (provider !== 'webpush') return { provider, ok: false, error: 'Этот сервер не связан со службой уведомлений' };
  try {
    const status = await post(service, JSON.parse(token) as PushSubscription, parcel);
    // The subscription is no longer valid.
    if (status === 404 || status === 410) dropPushToken(service, row);
    return { provider, ok: status < 300, status };
  } catch (error) {
    return { provider, ok: false, error: error instanceof Error ? error.message : 'Сбой' };
  }
}

async function post(service: Service, subscription: PushSubscription, { content, lifetimeS }: Parcel): Promise<number> {
  const { endpoint, headers, body } = generateRequestDetails(subscription, content, {
    vapidDetails: { subject: CONTACT, ...vapidKeys(service) },
    TTL: lifetimeS,
    urgency: 'high',
  });
  const options = { headers: headers as Record<string, string>, body, timeoutMs: TIMEOUT_MS };
  if (!isLocalVendor(endpoint)) {
    const reply = await fetchOutside(endpoint, options);
    reply.resume();
    return reply.statusCode ?? 0;
  }
  const { status } = await fetch(endpoint, {
    method: 'POST',
    headers: options.headers,
    body: new Uint8Array(body),
    signal: AbortSignal.timeout(TIMEOUT_MS),
  });
  return status;
}

/** A vendor on this machine is allowed only in tests, because browsers choose the address. */
const isLocalVendor = (endpoint: string): boolean =>
  process.env.LOCAL_PUSH === '1' && ['localhost', '127.0.0.1'].includes(new URL(endpoint).hostname);
