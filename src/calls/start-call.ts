/** For screens that offer to call somebody. Little enough to be there at once; the calls themselves come with the first. */

import { useOnlineStatus } from '../core/api/reachability';
import type { Chat } from '../core/records/chat';
import { isDirectChat } from '../core/records/chat-rights';
import { useRealtimeStore } from '../core/stores/realtime-store';
import { getSignedInUserId } from '../core/stores/signed-in-user';
import { isNumericId } from '../core/text/ids';
import { confirmAction } from '../ui/layers/confirm-action';
import { callPeerInitials } from './call-payload';
import { type CallKind, isCallSessionOver, useCallStore } from './call-store';

const CALL_NAMES: Record<CallKind, string> = { audio: 'Аудиозвонок', video: 'Видеозвонок' };

type CallableChat = Pick<Chat, 'id' | 'kind' | 'peerId' | 'saved' | 'systemVirtual' | 'blockedByMe' | 'blockedByThem'>;

/** Whether this is a chat with one other person, who can be called in principle. */
export const isChatOfTwo = ({ id, kind, peerId, saved, systemVirtual }: CallableChat): boolean =>
  isDirectChat({ kind }) &&
  Boolean(peerId) &&
  peerId !== getSignedInUserId() &&
  !saved &&
  !systemVirtual &&
  isNumericId(id);

/** Whether the person of a chat can be called now. `isReachable` tells of the service. */
export const canCallChat = (chat: CallableChat, isReachable = true): boolean =>
  isReachable && isChatOfTwo(chat) && !chat.blockedByMe && !chat.blockedByThem;

/** Whether a call rings or runs. */
export const useIsInCall = (): boolean =>
  useCallStore(({ session }) => session !== null && !isCallSessionOver(session));

/** Whether the calls of a chat are out of reach for now, kept current. */
export function useIsCallBlocked(chat: CallableChat): boolean {
  const { online } = useOnlineStatus();
  const isReachable = useRealtimeStore(({ serverReachable }) => serverReachable) || online;
  return useIsInCall() || !canCallChat(chat, isReachable);
}

/** Asks before somebody's phone rings. */
export const confirmCall = (name: string, kind: CallKind): Promise<boolean> =>
  confirmAction(`${CALL_NAMES[kind]} с ${name}? Собеседник получит входящий вызов.`, CALL_NAMES[kind]);

/** Calls the person of a chat; fails with what to tell the user. */
export async function startCall(chat: Chat, kind: CallKind): Promise<void> {
  const { id: chatId, peerId, name, avatar, color } = chat;
  if (!peerId || !canCallChat(chat)) throw new Error('Этому пользователю сейчас нельзя позвонить.');
  const { callController } = await loadCalls();
  const initials = chat.initials || callPeerInitials(name);
  await callController.startCall({ chatId, kind, peer: { id: peerId, name, initials, avatar, color } });
}

export const loadCalls = () => import('./call-controller');
