import type { CallKind } from '../calls/call-store';
import { canCallChat, confirmCall, startCall } from '../calls/start-call';
import { messageOf } from '../core/api/api-errors';
import { createPrivateChat } from '../core/api/chats-api';
import type { Chat } from '../core/records/chat';
import { useChatStore } from '../core/stores/chat-store';
import { isNumericId } from '../core/text/ids';
import { showInAppToast } from '../ui/layers/in-app-toast';

interface ProfileCall {
  chat: Chat;
  kind: CallKind;
  /** Whether the user is still on the profile from which the call was started. */
  isWanted: () => boolean;
  onBegin: () => void;
}

/** Calls a person from the profile, even without an existing chat. Resolves with whether the call has started. */
export async function startProfileCall({ chat, kind, isWanted, onBegin }: ProfileCall): Promise<boolean> {
  if (!(await confirmCall(chat.name, kind)) || !isWanted()) return false;
  onBegin();
  try {
    const target = await findCallableChat(chat);
    if (!isWanted()) return false;
    if (!target) throw new Error('Не удалось открыть чат для звонка.');
    if (!canCallChat(target)) {
      throw new Error('Звонок сейчас недоступен. Проверьте соединение и настройки собеседника.');
    }
    await startCall(target, kind);
    return isWanted();
  } catch (error) {
    const body = messageOf(error, 'Попробуйте ещё раз.');
    if (isWanted()) showInAppToast({ title: 'Не удалось позвонить', body, tone: 'error' });
    return false;
  }
}

/** A call needs a chat that exists on the service. */
async function findCallableChat(chat: Chat): Promise<Chat | null> {
  if (isNumericId(chat.id) || !chat.peerId) return chat;
  const { chats, upsertChat } = useChatStore.getState();
  const known = chats.find(({ id, kind, peerId }) => kind === chat.kind && peerId === chat.peerId && isNumericId(id));
  const found = known ?? (await createPrivateChat(chat.peerId));
  if (!found) return null;
  if (!known) upsertChat(found);
  return {
    ...found,
    avatar: chat.avatar ?? found.avatar,
    blockedByMe: chat.blockedByMe || found.blockedByMe,
    blockedByThem: chat.blockedByThem || found.blockedByThem,
  };
}
