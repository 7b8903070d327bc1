/** Names the sessions of the user, and merges those of the same device. */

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
  /** The ids of older sessions of the same device. They are shown as part of this session. */
  duplicateIds: number[];
}

export interface GeoLocation {
  city: string;
  country: string;
}

/** The first match counts, because phones also name the system that theirs is based on. */
const PLATFORMS: [RegExp, string][] = [
  [/android/i, 'Android'],
  [/iphone|ipad|ios/i, 'iOS'],
  [/windows/i, 'Windows'],
  [/macintosh|mac os/i, 'macOS'],
  [/linux/i, 'Linux'],
];

/** The first match counts, because most browsers also name older browsers. */
const BROWSERS: [RegExp, string][] = [
  [/edg\//i, 'Edge'],
  [/firefox\//i, 'Firefox'],
  [/chrome\//i, 'Chrome'],
  [/safari\//i, 'Safari'],
];

const firstFitting = (text: string, names: [RegExp, string][], otherwise: string): string =>
  names.find(([pattern]) => pattern.test(text))?.[1] ?? otherwise;

export const platformFromUserAgent = (userAgent: string): string => firstFitting(userAgent, PLATFORMS, 'Web');

/** For example "Chrome · Windows". Without a user agent, `transport` names the device. */
export function sessionDeviceName(userAgent: string, transport: string): string {
  if (!userAgent) return transport || 'Устройство';
  return `${firstFitting(userAgent, BROWSERS, 'Браузер')} · ${platformFromUserAgent(userAgent)}`;
}

/** Reads the city and the country from a session or from the answer of a location service. Missing values are empty. */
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

/** Keeps one session for each device: the current one, or else the latest. It holds the ids of the others. */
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
