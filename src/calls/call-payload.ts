/**
 * Reads messages of the service about calls. They can be flat or nested, and their names can be in camelCase or
 * snake_case.
 */

import type { Chat } from '../core/records/chat';
import { asRecord, firstOf, isRecord, recordsOf, toTrimmedString } from '../core/text/values';
import type { CallKind, CallPeer } from './call-store';
import { readShownName } from '../core/text/shown-name';

export type CallPayload = Record<string, unknown>;

export const RING_MS = 45_000;

/**
 * Merges the fields of the payload, of its `data` and of the call. If a field occurs several times, the outermost one
 * wins.
 */
export function mergeCallPayload(payload: unknown): CallPayload {
  const outer = asRecord(payload);
  const data = asRecord(outer.data);
  return { ...asRecord(outer.call ?? data.call), ...data, ...outer };
}

/** Empty when the payload has no call id. */
export const readCallId = (payload: unknown): string =>
  toTrimmedString(firstOf(mergeCallPayload(payload), 'callId', 'call_id', 'id'));

/** When the ringing ends. Clocks can differ, so an impossible time is replaced by the full ringing time from now. */
export function readRingEnd(payload: unknown, now: number): number {
  const latest = now + RING_MS;
  const expiry = readCallExpiry(payload);
  return expiry !== null && expiry > now && expiry < latest ? expiry : latest;
}

/** In milliseconds. The service sends milliseconds, seconds or a date. */
export function readCallExpiry(payload: unknown): number | null {
  const value = firstOf(mergeCallPayload(payload), 'expiresAt', 'expires_at');
  if (value === undefined || value === '') return null;
  const isDate = typeof value === 'string' && !/^\d+$/.test(value);
  const time = isDate ? Date.parse(value) : Number(value);
  if (!Number.isFinite(time)) return null;
  return !isDate && time < 10_000_000_000 ? time * 1000 : time;
}

export function readSessionDescription(payload: unknown, type: 'offer' | 'answer'): RTCSessionDescriptionInit | null {
  const { description, sdp } = mergeCallPayload(payload);
  const record = [description, sdp].find(isRecord);
  if (record) return record as unknown as RTCSessionDescriptionInit;
  return typeof sdp === 'string' ? { type, sdp } : null;
}

/** Null marks the end of the candidates. Undefined means that the payload has no candidate. */
export function readRemoteCandidate(payload: unknown): RTCIceCandidateInit | null | undefined {
  const { candidate } = mergeCallPayload(payload);
  return candidate === null || isRecord(candidate) ? candidate : undefined;
}

export function readIceServers(payload: unknown): RTCIceServer[] {
  const merged = mergeCallPayload(payload);
  const names = ['iceServers', 'ice_servers'];
  return toIceServers(firstOf(merged, ...names) ?? firstOf(asRecord(merged.ice), ...names));
}

export const toIceServers = (list: unknown): RTCIceServer[] =>
  recordsOf(list).filter(({ urls }) =>
    [urls].flat().some((url) => typeof url === 'string'),
  ) as unknown as RTCIceServer[];

/** The ringing call in the answer to `call:state`. Null when no call is ringing or the answer is unclear. */
export function readStateReplyCall(reply: unknown): CallPayload | null {
  const outer = asRecord(reply);
  for (const level of [asRecord(outer.data), outer]) {
    if (level.call === null) return null;
    if (isRecord(level.call)) return level.call;
  }
  return readCallId(reply) ? mergeCallPayload(reply) : null;
}

interface IncomingCall {
  chatId: string;
  kind: CallKind;
  peer: CallPeer;
}

/** Who is calling. Missing data is taken from the chat with this person. */
export function readIncomingCall(payload: unknown, findChat: (chatId: string) => Chat | undefined): IncomingCall {
  const call = mergeCallPayload(payload);
  const chatId = toTrimmedString(firstOf(call, 'chatId', 'chat_id'));
  const chat = findChat(chatId);
  const person = asRecord(firstOf(call, 'peer', 'caller', 'fromUser', 'from_user', 'from', 'callee'));
  const text = (...values: unknown[]) => values.map(toTrimmedString).find(Boolean);
  const names = [person.name, person.username, call.peerName, call.callerName, call.fromName, chat?.name];
  const name = text(...names.map(readShownName)) ?? 'Собеседник';
  const { bg, fg } = asRecord(person.color);
  return {
    chatId,
    kind: isVideo(call) ? 'video' : 'audio',
    peer: {
      id:
        text(
          firstOf(person, 'id', 'userId', 'user_id'),
          firstOf(call, 'fromUserId', 'from_user_id', 'peerId', 'peer_id'),
          chat?.peerId,
        ) ?? '',
      name,
      initials: text(person.initials, chat?.initials) ?? callPeerInitials(name),
      avatar: text(person.avatar, person.avatarUrl, person.avatar_url, chat?.avatar),
      color: { bg: text(bg, chat?.color.bg) ?? '#E5F0FF', fg: text(fg, chat?.color.fg) ?? '#0075FF' },
    },
  };
}

const isVideo = (call: CallPayload): boolean =>
  call.kind === 'video' || call.type === 'video' || [call.video, call.isVideo, call.is_video].includes(true);

/** The first letters of the first two words. Without a name, "З" for "звонок". */
export const callPeerInitials = (name: string): string =>
  name
    .split(/\s+/)
    .filter(Boolean)
    .slice(0, 2)
    .map((word) => [...word][0] ?? '')
    .join('')
    .toUpperCase() || 'З';
