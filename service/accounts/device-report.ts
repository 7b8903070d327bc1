/*
 * Takes in what a signed-in device says about itself and keeps one row for each user and device in
 * a state table. The handler also copies the version to the user and the device id to the session,
 * while `readPosition` turns an untyped location into a checked one or into nothing.
 */
import { isRecord, readText } from '../http/read.ts';
import type { Service } from '../service.ts';

/** The latest report of a device. The key is the user id, ":" and the device id. */
interface DeviceReport {
  userId: number;
  version: string;
  platform: string;
  permission: string;
  location?: { lat: number; lng: number; accuracy: number; measuredAt?: unknown };
  reportedAt: string;
}

export function registerDeviceReport(service: Service): void {
  const reports = service.state.table<string, DeviceReport>('deviceReports');

  service.route('POST /client/device', ({ user, session, body }) => {
    const deviceId = readText(body.deviceId, 100);
    // Without a device id the session id takes its place: user 7 in session 12 gets the key
    // "7:12".
    const key = `${user.id}:${deviceId || session.id}`;
    const version = readText(body.version, 50);
    if (version) user.appVersion = version;
    if (deviceId) session.deviceId = deviceId;
    // A report without a valid location keeps the stored one, so the old row is read before this
    // call replaces it.
    reports.set(key, {
      userId: user.id,
      version,
      platform: readText(body.platform, 20),
      permission: readText(body.permission, 20),
      location: readPosition(body.location) ?? reports.get(key)?.location,
      reportedAt: new Date().toISOString(),
    });
  });
}

function readPosition(value: unknown): DeviceReport['location'] {
  if (!isRecord(value)) return undefined;
  const [lat, lng, accuracy] = [Number(value.lat), Number(value.lng), Number(value.accuracy ?? 0)];
  // The test is negated because NaN fails every comparison. A missing `lat` becomes NaN and is
  // refused here, while a missing `accuracy` counts as 0.
  if (!(Math.abs(lat) <= 90 && Math.abs(lng) <= 180 && accuracy >= 0)) return undefined;
  return { lat, lng, accuracy, measuredAt: value.measuredAt };
}
