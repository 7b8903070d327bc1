/**
 * For screens with a call button. This module is small and loads at once. The rest of the code loads with the first
 * call.
 */

import { useOnlineStatus } from '../core/api/reachability';
import type { Chat } from '../core/records/chat';
import { isDirectChat } from '../core/records/chat-rights';
import { useRealtimeStore } from '../core/stores/realtime-store';
import { getSignedInUserId } from '../core/stores/signed-in-user';
import { isNumericId } from '../core/text/ids';
import { confirmAction } from '../ui/layers/confirm-action';
import { callPeerInitials } from './call-payload';
import { type CallKind, isCallSessionOver, loadCalls, useCallStore } from './call-store';

const CALL_NAMES: Record<CallKind, string> = { audio: 'Аудиозвонок', video: 'Видеозвонок' };

type CallableChat = Pick<Chat, 'id' | 'kind' | 'peerId' | 'saved' | 'systemVirtual' | 'blockedByMe' | 'blockedByThem'>;

/** Whether this is a chat with one other person who can have calls. */
export const isChatOfTwo = ({ id, kind, peerId, saved, systemVirtual }: CallableChat): boolean =>
  isDirectChat({ kind }) &&
  Boolean(peerId) &&
  peerId !== getSignedInUserId() &&
  !saved &&
  !systemVirtual &&
  isNumericId(id);

/** Whether the user can call the person of a chat now. `isReachable` is the state of the service. */
export const canCallChat = (chat: CallableChat, isReachable = true): boolean =>
  isReachable && isChatOfTwo(chat) && !chat.blockedByMe && !chat.blockedByThem;

/** Whether a call is ringing or running. */
export const useIsInCall = (): boolean =>
  useCallStore(({ session }) => session !== null && !isCallSessionOver(session));

/** Whether calls in this chat are impossible at the moment. Updates itself. */
export function useIsCallBlocked(chat: CallableChat): boolean {
  const { online } = useOnlineStatus();
  const isReachable = useRealtimeStore(({ serverReachable }) => serverReachable) || online;
  return useIsInCall() || !canCallChat(chat, isReachable);
}

/** Asks the user for confirmation before the other person's phone rings. */
export const confirmCall = (name: string, kind: CallKind): Promise<boolean> =>
  confirmAction(`${CALL_NAMES[kind]} с ${name}? Собеседник получит входящий вызов.`, CALL_NAMES[kind]);

/** Calls the person of a chat. Fails with a message for the user. */
export async function startCall(chat: Chat, kind: CallKind): Promise<void> {
  const { id: chatId, peerId, name, avatar, color } = chat;
  if (!peerId || !canCallChat(chat)) throw new Error('Этому пользователю сейчас нельзя позвонить.');
  const { callController } = await loadCalls();
  const initials = chat.initials || callPeerInitials(name);
  await callController.startCall({ chatId, kind, peer: { id: peerId, name, initials, avatar, color } });
}
