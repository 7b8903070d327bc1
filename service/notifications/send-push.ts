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
  /** Ids and texts; see the client's reading of pushes. */
  data: Record<string, string | number | boolean | undefined>;
  notification?: { title?: string; body?: string };
  /** How long the browser's vendor keeps it for a device that is away; a day unless told. */
  lifetimeS?: number;
}

/** What became of a push on one device. */
export interface PushResult {
  provider: PushTokenRow['provider'];
  ok: boolean;
  status?: number;
  error?: string;
}

/** Sends a push to all devices of a person, or to those that `admit` lets through. Never fails. */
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
  if (provider !== 'webpush') return { provider, ok: false, error: 'Этот сервис не связан с магазином уведомлений' };
  try {
    const status = await post(service, JSON.parse(token) as PushSubscription, parcel);
    // The browser has given this subscription up.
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

/** Tests play the browser's vendor on this machine. A browser names the address, so it is closed otherwise. */
const isLocalVendor = (endpoint: string): boolean =>
  process.env.LOCAL_PUSH === '1' && ['localhost', '127.0.0.1'].includes(new URL(endpoint).hostname);
