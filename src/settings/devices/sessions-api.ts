/** Lists the sessions of the user and ends them. */

import { LOCK_CONFIRMATION } from '../../config';
import { apiClient } from '../../core/api/api-client';
import { apiFetch } from '../../core/api/api-fetch';
import { unwrapOnce } from '../../core/api/reply-body';
import { request, type Service } from '../../core/api/request';
import { getIpBase } from '../../core/connection/bases';
import { setAuthToken } from '../../core/account/auth-token';
import { getSocket, updateSocketToken } from '../../core/connection/socket';
import { readDeviceName } from '../../core/text/shown-name';
import { asRecord, listIn, recordsOf, toTrimmedString } from '../../core/text/values';
import { isNativeApp } from '../../platform/app-kind';
import {
  dedupeSessions,
  extractGeoLocation,
  type GeoLocation,
  locationText,
  platformFromUserAgent,
  sessionDeviceName,
  type SessionInfo,
} from './session-texts';

const ADDRESS_LOOKUP: Service = { base: getIpBase, timeoutMs: 3000, readResult: unwrapOnce };
const TERMINATION_LIMIT_MS = 5000;

/** Loopback, private and link-local addresses, which have no public location. */
const PRIVATE_ADDRESS =
  /^(?:$|localhost$|::1$|10\.|127\.|192\.168\.|172\.(?:1[6-9]|2\d|3[01])\.|f[cd][\da-f]*:|fe80:)/i;
/** The prefix with which IPv6 writes an IPv4 address. */
const MAPPED_PREFIX = /^::ffff:/i;

/** The devices of the account, this one first. */
export async function fetchSessions(): Promise<SessionInfo[]> {
  const sessions = await readSessions();
  return dedupeSessions(await Promise.all(sessions.map(withLocation)));
}

async function terminateSession(sessionId: number): Promise<void> {
  const { data } = await apiClient.delete(`/sessions/${sessionId}`, { params: ownConnection() });
  await applyReplacementSessionToken(data);
}

/** Ends one session after another. After a failure the remaining sessions stay. */
export async function terminateSessions(sessionIds: readonly number[]): Promise<void> {
  for (const id of new Set(sessionIds.filter(Number.isFinite))) await terminateSession(id);
}

export async function terminateOtherSessions(): Promise<void> {
  const { data } = await apiClient.delete('/sessions', { params: ownConnection() });
  await applyReplacementSessionToken(data);
}

/** Ends the session of this device. Fails when the service does not mark any session as the current one. */
export async function terminateOwnSession(): Promise<void> {
  const own = (await readSessions()).find(({ current }) => current);
  if (!own) throw new Error('Own session unknown');
  await terminateSession(own.id);
}

/** Ends the session of another account of this phone. The account's token identifies it. */
export async function terminateSessionOf(token: string): Promise<void> {
  const options = { as: { token }, timeout: TERMINATION_LIMIT_MS };
  const { data } = await apiClient.get('/sessions', options);
  const own = readSessionList(data).find(({ current }) => current);
  if (own) await apiClient.delete(`/sessions/${own.id}`, options);
}

/** Ends all sessions. Nobody can sign in again until support unlocks the account. */
export async function requestAccountLock(): Promise<void> {
  const body = JSON.stringify({ confirm: LOCK_CONFIRMATION, reason: 'user_request' });
  await apiFetch('/account/emergency-lock', { method: 'POST', body });
}

/** After ending other sessions, the service may give this device a new token. Browsers receive it as a cookie. */
async function applyReplacementSessionToken(reply: unknown): Promise<void> {
  const token = toTrimmedString(asRecord(reply).tavtoken);
  if (!token || !isNativeApp()) return;
  await setAuthToken(token);
  updateSocketToken(token);
}

/** The service recognises the current session by its socket. */
const ownConnection = () => ({ socketId: getSocket().id });

async function readSessions(): Promise<SessionInfo[]> {
  const { data } = await apiClient.get('/sessions', { params: ownConnection() });
  return readSessionList(data);
}

const readSessionList = (data: unknown): SessionInfo[] => recordsOf(listIn(data, 'sessions')).map(readSession);

function readSession(record: Record<string, unknown>): SessionInfo {
  const userAgent = toTrimmedString(record.userAgent);
  const own = extractGeoLocation(record);
  const place = locationText(own) ? own : extractGeoLocation(record.geo ?? record.location);
  return {
    id: Number(record.id),
    deviceName: sessionDeviceName(userAgent, readDeviceName(record.transport)),
    platform: platformFromUserAgent(userAgent),
    ip: toTrimmedString(record.ip),
    ...place,
    location: locationText(place),
    lastActiveAt: toTrimmedString(record.updatedAt ?? record.lastSeenAt),
    current: record.current === true,
    duplicateIds: [],
  };
}

async function withLocation(session: SessionInfo): Promise<SessionInfo> {
  const place = session.location ? null : await lookupIpLocation(session.ip);
  return place ? { ...session, ...place, location: locationText(place) } : session;
}

/** Each address is requested only once, even after a failure. */
const ipLocationCache = new Map<string, Promise<GeoLocation | null>>();

/** The location of an address; null when it is unknown. */
function lookupIpLocation(address: string): Promise<GeoLocation | null> {
  if (PRIVATE_ADDRESS.test(address.replace(MAPPED_PREFIX, ''))) return Promise.resolve(null);
  const known = ipLocationCache.get(address);
  if (known) return known;
  const lookup = askForLocation(address).catch(() => null); // Without a location the list shows only the address.
  ipLocationCache.set(address, lookup);
  return lookup;
}

async function askForLocation(address: string): Promise<GeoLocation | null> {
  const path = `/lookup/${encodeURIComponent(address)}`;
  const { data } = await request(ADDRESS_LOOKUP, 'GET', path, { as: 'nobody', cache: 'no-store' });
  const [entry] = recordsOf(asRecord(data).results);
  const result = asRecord(entry?.result);
  const place = extractGeoLocation(result);
  return result.success === true && locationText(place) ? place : null;
}
