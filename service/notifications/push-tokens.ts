import type { Service } from '../service.ts';

export type PushProvider = 'fcm' | 'webpush' | 'webfcm';

/** The push address of a user's device. */
export interface PushTokenRow {
  userId: number;
  /** The session on that device. When it ends, the token becomes invalid. */
  sessionId: number;
  deviceId: string;
  provider: PushProvider;
  /** For standard pushes, this is the browser's subscription as JSON. */
  token: string;
}

const table = (service: Service) => service.state.table<string, PushTokenRow>('pushTokens');
const keyOf = ({ userId, deviceId, provider }: PushTokenRow) => `${userId}:${deviceId}:${provider}`;

/** Devices register repeatedly. Only the newest token of each device counts. */
export function savePushToken(service: Service, row: PushTokenRow): void {
  const rows = table(service);
  // A browser has only one user at a time, so the previous user gets no more pushes there.
  for (const [key, known] of rows) if (known.provider !== 'fcm' && known.token === row.token) rows.delete(key);
  rows.set(keyOf(row), row);
}

export function dropPushToken(service: Service, row: PushTokenRow): void {
  table(service).delete(keyOf(row));
  service.state.changed();
}

/** The tokens of all devices where the user is still signed in. */
export function pushTokensOf(service: Service, userId: number): PushTokenRow[] {
  const own = [...table(service).values()].filter((row) => row.userId === userId);
  if (own.length === 0) return own;
  const sessions = new Set(service.sessions.ofUser(userId).map(({ id }) => id));
  for (const row of own) if (!sessions.has(row.sessionId)) dropPushToken(service, row);
  return own.filter(({ sessionId }) => sessions.has(sessionId));
}
