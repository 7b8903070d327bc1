import { STUN_SERVERS } from '../config';
import { apiClient } from '../core/api/api-client';
import { asRecord, firstOf } from '../core/text/values';
import { toIceServers } from './call-payload';

const ICE_LIMIT_MS = 8000;

/** Used when the service names no servers. They work in most home networks, but cannot relay data. */
export const FALLBACK_ICE_SERVERS: readonly RTCIceServer[] = STUN_SERVERS.map((urls) => ({ urls }));

/** The servers that help both sides of a call to connect. */
export async function getCallIceServers(callId?: string): Promise<RTCIceServer[]> {
  const { data } = await apiClient.get('/calls/ice-servers', { params: { callId }, timeout: ICE_LIMIT_MS });
  return toIceServers(Array.isArray(data) ? data : firstOf(asRecord(data), 'iceServers', 'ice_servers', 'servers'));
}
