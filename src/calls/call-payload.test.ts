/*
 * Checks how call messages of different shapes are reduced to one set of values. The readers are
 * called directly with small literal payloads, and nearly all of them first merge the nested
 * levels, so the cases vary the depth, the spelling of names and the type of values. Times are
 * measured against one fixed moment, which keeps the results independent of the real clock.
 */
import { expect, it } from 'vitest';
import type { Chat } from '../core/records/chat';
import {
  readCallExpiry,
  readCallId,
  readIceServers,
  readIncomingCall,
  readRemoteCandidate,
  readRingEnd,
  readSessionDescription,
  readStateReplyCall,
} from './call-payload';

/**
 * Divisible by 1000, so the same moment in seconds is a whole number. As text it then has digits
 * only and is not parsed as a date.
 */
const NOW = 1_700_000_000_000;

it('finds the fields of a call at any depth', () => {
  expect(readCallId({ data: { call: { id: 7 } } })).toBe('7');
  expect(readCallId({ callId: 'a', data: { callId: 'b' }, call: { callId: 'c' } })).toBe('a');
  expect(readCallId('nonsense')).toBe('');
  const [server] = [{ urls: 'stun:one' }];
  expect(readIceServers({ data: { ice: { ice_servers: [server, { urls: 5 }, null] } } })).toEqual([server]);
});

// Numbers below 10_000_000_000 count as seconds: 1_700_000_000 is multiplied by 1000, while `NOW`
// itself stays as it is.
it.each([
  [{ expiresAt: NOW }, NOW],
  [{ expires_at: NOW / 1000 }, NOW],
  [{ expiresAt: String(NOW / 1000) }, NOW],
  [{ call: { expiresAt: new Date(NOW).toISOString() } }, NOW],
  [{ expiresAt: '' }, null],
  [{ expiresAt: 'soon' }, null],
  [{}, null],
])('reads %j as the end of the ringing', (payload, expected) => {
  expect(readCallExpiry(payload)).toBe(expected);
});

it('rings for 45 seconds when the time from the service cannot be right', () => {
  const ringsFor = (expiresAt: number | undefined) => readRingEnd({ expiresAt }, NOW) - NOW;
  // The limit is `NOW + 45_000`. A time 20 seconds ahead is kept; one that has passed, lies beyond
  // the limit or is missing gives the full 45 seconds.
  expect([NOW + 20_000, NOW - 1, NOW + 60_000, undefined].map(ringsFor)).toEqual([20_000, 45_000, 45_000, 45_000]);
});

it('reads descriptions, candidates and the ringing call', () => {
  expect(readSessionDescription({ sdp: 'v=0' }, 'offer')).toEqual({ type: 'offer', sdp: 'v=0' });
  expect(readSessionDescription({ sdp: { type: 'answer', sdp: 'v=0' } }, 'offer')).toMatchObject({ type: 'answer' });
  expect(readSessionDescription({}, 'offer')).toBeNull();
  expect([{ candidate: null }, {}, { candidate: 'text' }].map(readRemoteCandidate)).toEqual([
    null,
    undefined,
    undefined,
  ]);

  // An explicit null ends the search. Otherwise the `id` of the reply would pass for a call id.
  expect(readStateReplyCall({ id: 'connection', call: null })).toBeNull();
  // `data` is searched before the outer level, so its call wins over the outer null.
  expect(readStateReplyCall({ data: { call: { callId: '1' } }, call: null })).toEqual({ callId: '1' });
  expect(readStateReplyCall({ callId: '2', status: 'ringing' })).toMatchObject({ callId: '2' });
  expect(readStateReplyCall({ ok: true })).toBeNull();
});

it('takes missing data about a caller from the chat with this person', () => {
  const color = { bg: '#111', fg: '#222' };
  const chat = { id: '5', name: 'Анна Вересова', initials: 'АВ', color, avatar: '/a.jpg', peerId: '9' } as Chat;
  // The numeric chat id must become text before the lookup, or this chat is not found.
  const known = readIncomingCall({ chat_id: 5, is_video: true }, (id) => (id === '5' ? chat : undefined));
  expect(known).toEqual({
    chatId: '5',
    kind: 'video',
    peer: { id: '9', name: 'Анна Вересова', initials: 'АВ', avatar: '/a.jpg', color },
  });
  // Without a chat, the initials come from the first two words of the name; the third is ignored.
  const { peer, kind } = readIncomingCall({ caller: { user_id: 3, username: 'мария де лос' } }, () => undefined);
  expect([kind, peer.id, peer.name, peer.initials]).toEqual(['audio', '3', 'мария де лос', 'МД']);
  expect(readIncomingCall({}, () => undefined).peer).toMatchObject({ name: 'Собеседник', initials: 'С' });
});
