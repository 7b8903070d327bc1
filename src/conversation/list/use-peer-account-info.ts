/*
 * Requests the record of the other person once for each pair of chat and peer, and uses the answer
 * twice. The raw record stays in the state of the hook and is turned into `PeerAccountInfo` at
 * each rendering, with the chat filling some of its gaps. Presence, picture, statuses and the
 * verified mark are also written to the chat store, where other views of the chat can read them.
 */
import { useEffect, useState } from 'react';
import { readPeerRecord } from '../../core/api/people-api';
import type { Chat } from '../../core/records/chat';
import { isOfficialAccount } from '../../core/records/official-accounts';
import { isProjectStaffStatus } from '../../core/records/profile-statuses';
import { findChat, patchChat } from '../../core/stores/chat-store';
import { asRecord, firstOf, firstTruthyOf, toText } from '../../core/text/values';

export interface PeerAccountInfo {
  /** False when the service did not answer. Then the other fields come from the chat. */
  isKnown: boolean;
  /** A code of two letters, or a name. */
  country: string;
  city: string;
  hasPhone: boolean;
  login?: string;
  isOfficial: boolean;
}

type PeerRecord = Record<string, unknown>;

const UNKNOWN: { record: PeerRecord; isKnown: boolean } = { record: {}, isKnown: false };

/**
 * Loads the account of the other person in a private chat, and updates the chat's picture, presence and mark from it.
 * Null until the answer has come or failed.
 */
export function usePeerAccountInfo({ id, peerId, official, ...chat }: Chat): PeerAccountInfo | null {
  // Without a `peerId` there is nobody to ask, so the hook starts with the result of a failed
  // request instead of waiting for ever.
  const [peer, setPeer] = useState(peerId ? null : UNKNOWN);

  useEffect(() => {
    if (!peerId) return;
    // The cleanup clears this flag, so an answer that comes after the chat was left or changed
    // touches neither the state nor the store.
    let isShown = true;
    readPeerRecord(peerId).then(
      (record) => {
        if (!isShown) return;
        setPeer({ record, isKnown: true });
        takePresence(id, record);
        const verified = firstOf(record, 'verified', 'isVerified');
        // An answer without the field leaves the mark as it is, while `false` takes it away.
        if (verified !== undefined) patchChat(id, { verified: Boolean(verified) });
      },
      () => isShown && setPeer(UNKNOWN),
    );
    return () => {
      isShown = false;
    };
  }, [id, peerId]);

  if (!peer) return null;
  const { record, isKnown } = peer;
  const presence = asRecord(record.presence);
  const login = toText(record.login) || chat.login;
  return {
    isKnown,
    country: toText(record.country || presence.country) ?? '',
    city: toText(record.city || presence.city) ?? '',
    hasPhone: Boolean(firstOf(record, 'hasPhone', 'has_phone', 'phone')),
    login,
    isOfficial: official || isOfficialAccount(login, peerId) || isProjectStaffStatus([record.statuses, chat.statuses]),
  };
}

function takePresence(chatId: string, peer: PeerRecord): void {
  // Read from the store now, because the chat may have changed or gone while the request was
  // running.
  const chat = findChat(chatId);
  const presence = asRecord(peer.presence);
  const online = firstOf(presence, 'online') ?? peer.online;
  const lastSeenAt = toText(
    firstTruthyOf(presence, 'lastSeenAt', 'last_seen_at') ?? firstTruthyOf(peer, 'lastSeenAt', 'last_seen_at'),
  );
  const avatar = toText(peer.avatar);
  if (!chat || (online === undefined && !lastSeenAt && !avatar)) return;
  const isOnline = online === undefined ? chat.online : Boolean(online);
  // Whatever the answer lacks keeps its value from the chat. With `online: false` and no time, the
  // chat goes offline and keeps its earlier `lastSeenAt`. Somebody online has no such time.
  patchChat(chatId, {
    avatar: avatar || chat.avatar,
    online: isOnline,
    lastSeenAt: isOnline ? undefined : lastSeenAt || chat.lastSeenAt,
    statuses: Array.isArray(peer.statuses) ? peer.statuses.map(String) : chat.statuses,
    projectOfficial: isProjectStaffStatus(peer.statuses),
  });
}
