import { useQuery } from '@tanstack/react-query';
import { useEffect } from 'react';
import { ownKey, readAnew } from '../core/api/query-client';
import { readPeerRecord } from '../core/api/people-api';
import type { Chat } from '../core/records/chat';
import { isDirectChat } from '../core/records/chat-rights';
import { addSocketHandlers, SOCKET_EVENTS } from '../core/realtime/realtime-sync';
import { patchChat, useChatStore } from '../core/stores/chat-store';
import { asRecord, toText } from '../core/text/values';
import { readUserProfileCache, saveUserProfileCache } from './profile-cache';
import { getProfileServiceUser } from './profile-service-api';
import { type PeerProfile, readPeerProfile } from './read-peer-profile';

export const peerProfileKey = (userId: string) => ownKey('profile', userId);

/** The profile of a person. The last known version is shown until the new one has loaded. */
export function usePeerProfile(userId: string | undefined) {
  useEffect(
    () =>
      addSocketHandlers({
        // The person may have hidden details that are on screen.
        [SOCKET_EVENTS.USER_UPDATE_EVENT](payload) {
          if (userId && toText(asRecord(payload).userId) === userId) void readAnew(peerProfileKey(userId));
        },
      }),
    [userId],
  );
  return useQuery({
    queryKey: peerProfileKey(userId ?? ''),
    queryFn: () => loadPeerProfile(userId ?? ''),
    enabled: Boolean(userId),
    staleTime: 0,
    initialData: () => (userId ? lastSeenProfile(userId) : undefined),
    initialDataUpdatedAt: 0,
  });
}

/**
 * The last known profile, so that the panel does not move when the answer arrives. It leaves out the online status,
 * which only the chat knows.
 */
function lastSeenProfile(userId: string): PeerProfile | undefined {
  const seen = readUserProfileCache(userId);
  if (!seen?.page) return undefined;
  const { page, name, initials, peerId: _, updatedAt: _at, online: _online, lastSeenAt: _lastSeenAt, ...fields } = seen;
  const [chat] = chatsWith(userId);
  return { ...page, name, initials, fields: chat ? { ...fields, avatar: chat.avatar } : fields };
}

/**
 * Loads the profile from both services. The result also updates the chats with the person, and is stored for the next
 * start.
 */
async function loadPeerProfile(userId: string): Promise<PeerProfile> {
  const before = chatsWith(userId);
  const [person, publicPage] = await Promise.allSettled([readPeerRecord(userId), getProfileServiceUser(userId)]);
  if (person.status === 'rejected' && publicPage.status === 'rejected') throw person.reason;
  const profile = readPeerProfile(valueOf(person), valueOf(publicPage));

  const { name, initials, fields, ...page } = profile;
  const { statuses: _statuses, ...kept } = fields;
  const shown = { ...kept, bio: fields.bio ?? page.shortInfo, phone: fields.phone ?? page.publicPhone, page };
  const chats = chatsWith(userId);
  const blockedByMe = (chats[0] ?? readUserProfileCache(userId))?.blockedByMe;
  saveUserProfileCache(userId, { ...(person.status === 'fulfilled' ? shown : kept), name, initials, blockedByMe });
  for (const chat of chats) patchChat(chat.id, withoutOlderPresence(fields, chat, before));
  return profile;
}

const valueOf = (result: PromiseSettledResult<Record<string, unknown>>) =>
  result.status === 'fulfilled' ? result.value : null;

const chatsWith = (userId: string): Chat[] =>
  useChatStore.getState().chats.filter((chat) => chat.peerId === userId && isDirectChat(chat) && !chat.saved);

/** The online status may have changed while the request was running, so the newer one stays. */
function withoutOlderPresence(fields: PeerProfile['fields'], chat: Chat, before: readonly Chat[]) {
  const asked = before.find(({ id }) => id === chat.id);
  if (!asked || (asked.online === chat.online && asked.lastSeenAt === chat.lastSeenAt)) return fields;
  const { online: _online, lastSeenAt: _lastSeenAt, ...others } = fields;
  return others;
}
