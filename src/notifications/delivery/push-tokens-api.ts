import { ApiError } from '../../core/api/api-errors';
import { apiFetch } from '../../core/api/api-fetch';
import { request, type Service } from '../../core/api/request';
import { socketApiRequest } from '../../core/api/socket-request';
import { getApiBase } from '../../core/connection/bases';
import { asRecord, toTrimmedString } from '../../core/text/values';

/** The address for pushes to this device. */
export interface PushTokenRegistration {
  token: string;
  /** The phone's push service, standard web push, or the vendor's own client in a browser. */
  provider: 'fcm' | 'webpush' | 'webfcm';
  deviceId: string;
  preferred: boolean;
  userId?: string;
}

/** The ways in which the service can send pushes to browsers. */
export interface PushConfig {
  publicKey: string;
  webfcm: { configured: boolean; projectId: string };
}

/** Null when the service does not support pushes to browsers. */
export async function fetchPushConfig(): Promise<PushConfig | null> {
  try {
    const { webpush, webfcm } = asRecord(await apiFetch('/push/config', { cache: 'no-store' }));
    const { configured, projectId } = asRecord(webfcm);
    return {
      publicKey: toTrimmedString(asRecord(webpush).publicKey),
      webfcm: { configured: configured === true, projectId: toTrimmedString(projectId) },
    };
  } catch (error) {
    if (error instanceof ApiError && error.status === 404) return null;
    throw error;
  }
}

/** Registers the device for the signed-in user. */
export async function savePushToken(registration: PushTokenRegistration): Promise<void> {
  await socketApiRequest({ method: 'POST', path: '/push/token', body: { ...registration } });
}

const PUSH_TOKENS: Service = {
  base: getApiBase,
  timeoutMs: 12_000,
  describeRefusal: ({ status }) => `push token registration failed (${status})`,
};

/** Registers the device for any of its accounts, with that account's session. Fails with the `status` of a refusal. */
export async function postPushTokenForAccount(
  { userId: _own, ...registration }: PushTokenRegistration,
  accountToken: string,
): Promise<void> {
  await request(PUSH_TOKENS, 'POST', '/push/token', { as: { token: accountToken }, data: registration });
}
