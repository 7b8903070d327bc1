import type { Service } from '../service.ts';

export type PushProvider = 'fcm' | 'webpush' | 'webfcm';

/** Where pushes reach a device of somebody. */
export interface PushTokenRow {
  userId: number;
  /** Where the person is signed in; the token ends with it. */
  sessionId: number;
  deviceId: string;
  provider: PushProvider;
  /** For standard pushes the browser's subscription as JSON text. */
  token: string;
}

const table = (service: Service) => service.state.table<string, PushTokenRow>('pushTokens');
const keyOf = ({ userId, deviceId, provider }: PushTokenRow) => `${userId}:${deviceId}:${provider}`;

/** Devices register again and again; the newest token of each counts. */
export function savePushToken(service: Service, row: PushTokenRow): void {
  const rows = table(service);
  // A browser has one user at a time: whoever had it before hears nothing there any more.
  for (const [key, known] of rows) if (known.provider !== 'fcm' && known.token === row.token) rows.delete(key);
  rows.set(keyOf(row), row);
}

export function dropPushToken(service: Service, row: PushTokenRow): void {
  table(service).delete(keyOf(row));
  service.state.changed();
}

/** The tokens of devices where the person is still signed in. */
export function pushTokensOf(service: Service, userId: number): PushTokenRow[] {
  const own = [...table(service).values()].filter((row) => row.userId === userId);
  if (own.length === 0) return own;
  const sessions = new Set(service.sessions.ofUser(userId).map(({ id }) => id));
  for (const row of own) if (!sessions.has(row.sessionId)) dropPushToken(service, row);
  return own.filter(({ sessionId }) => sessions.has(sessionId));
}
