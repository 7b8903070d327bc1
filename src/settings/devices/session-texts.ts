/** How the places where somebody is signed in are named and put together. */

import { asRecord, isRecord, toTrimmedString } from '../../core/text/values';

export interface SessionInfo {
  id: number;
  /** Browser and platform. */
  deviceName: string;
  platform: string;
  ip: string;
  city: string;
  country: string;
  /** City and country. */
  location: string;
  lastActiveAt: string;
  /** The session of this device. */
  current: boolean;
  /** Older sessions of the same device, which this one stands for. */
  duplicateIds: number[];
}

export interface GeoLocation {
  city: string;
  country: string;
}

/** The first that fits counts: phones also name the system that theirs is made from. */
const PLATFORMS: [RegExp, string][] = [
  [/android/i, 'Android'],
  [/iphone|ipad|ios/i, 'iOS'],
  [/windows/i, 'Windows'],
  [/macintosh|mac os/i, 'macOS'],
  [/linux/i, 'Linux'],
];

/** Here, too: most browsers also give the names of older ones. */
const BROWSERS: [RegExp, string][] = [
  [/edg\//i, 'Edge'],
  [/firefox\//i, 'Firefox'],
  [/chrome\//i, 'Chrome'],
  [/safari\//i, 'Safari'],
];

const firstFitting = (text: string, names: [RegExp, string][], otherwise: string): string =>
  names.find(([pattern]) => pattern.test(text))?.[1] ?? otherwise;

export const platformFromUserAgent = (userAgent: string): string => firstFitting(userAgent, PLATFORMS, 'Web');

/** "Chrome · Windows"; `transport` names a device that sends no user agent. */
export function sessionDeviceName(userAgent: string, transport: string): string {
  if (!userAgent) return transport || 'Устройство';
  return `${firstFitting(userAgent, BROWSERS, 'Браузер')} · ${platformFromUserAgent(userAgent)}`;
}

/** City and country from a session, or from the answer to a look-up; each is empty when it is not told. */
export function extractGeoLocation(payload: unknown): GeoLocation {
  const outer = asRecord(payload);
  const record = isRecord(outer.data) ? outer.data : outer;
  const places = [record, asRecord(record.location), asRecord(record.geo)];
  const read = (...names: string[]) =>
    places.flatMap((place) => names.map((name) => toTrimmedString(place[name]))).find(Boolean) ?? '';
  return { city: read('city', 'cityName'), country: read('country', 'countryName') };
}

const joinFilled = (separator: string, ...texts: string[]): string => texts.filter(Boolean).join(separator);

export const locationText = ({ city, country }: GeoLocation): string => joinFilled(', ', city, country);

export const sessionLocationText = (session: SessionInfo): string => session.location || locationText(session);

export const sessionAddressText = (session: SessionInfo): string =>
  joinFilled(' · ', session.ip, sessionLocationText(session));

export const sessionLastActiveMs = ({ lastActiveAt }: SessionInfo): number => Date.parse(lastActiveAt) || 0;

/** One entry for each device: its current or latest session, which remembers the others. */
export function dedupeSessions(sessions: readonly SessionInfo[]): SessionInfo[] {
  const devices = new Map<string, SessionInfo[]>();
  for (const session of sessions) {
    const { platform, deviceName, ip, location } = session;
    const device = [platform || 'unknown', deviceName || 'unknown', ip || location || 'no-ip'].join('|').toLowerCase();
    devices.set(device, [...(devices.get(device) ?? []), session]);
  }
  const entries = [...devices.values()].flatMap((ofDevice) => {
    const [first, ...others] = ofDevice.toSorted(compareSessions);
    return first ? [{ ...first, duplicateIds: others.map(({ id }) => id) }] : [];
  });
  return entries.toSorted(compareSessions);
}

const compareSessions = (one: SessionInfo, other: SessionInfo): number =>
  Number(other.current) - Number(one.current) || sessionLastActiveMs(other) - sessionLastActiveMs(one);
