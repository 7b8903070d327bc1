/** Loads and changes the settings of a group or channel. Accepted changes go into the chat store. */

import { useEffect, useState } from 'react';
import { deleteChat, updateChatFlags, uploadChatAvatar } from '../core/api/chat-actions-api';
import { getChat } from '../core/api/chats-api';
import { emitAppEvent } from '../core/events';
import { onChatNews } from '../core/realtime/chat-news';
import type { ChatMember } from '../core/records/chat-members';
import { type ChatChange, setCommentsEnabled } from '../core/stores/chat-changes';
import { chatChanges, findChat, patchChat, useChatStore } from '../core/stores/chat-store';
import { patched } from '../core/stores/record-changes';
import { useChanges } from '../core/stores/use-changes';
import { confirmAction } from '../ui/layers/confirm-action';
import { orRefuse, Refusal } from '../ui/layers/refusals';
import type { Refusals } from '../ui/layers/use-refusals';
import { allowComments, type ChatAdminDetails, loadChatAdminDetails } from './group-settings-api';

/** After the upload, the chat list and the conversation may still show the picture from the local file. */
const PICTURE_RELEASE_MS = 30_000;

/** The members of the chat. They are loaded when the settings open, and again when somebody has changed them. */
export function useGroupSettings(chatId: string, myId: string, { attemptLoad }: Refusals) {
  const [details, changes] = useChanges<ChatAdminDetails>({ members: [] });
  const [isLoading, setLoading] = useState(true);

  useEffect(() => {
    let isShown = true;
    let isLoaded = false;
    const findPerson = (userId: string) =>
      changes.read().members.find(({ id, type }) => id === userId && type === 'user');

    const load = async () => {
      const take = changes.ask();
      const loaded = await loadChatAdminDetails(chatId).catch((error: unknown) => {
        // If an update fails, the shown members stay.
        if (!isLoaded) throw error;
      });
      if (!isShown || !loaded) return;
      if (!isLoaded && loaded.chat) useChatStore.getState().upsertChat(loaded.chat);
      isLoaded = true;
      take(loaded);
      const me = findPerson(myId);
      if (me) patchChat(chatId, { myRole: me.role });
    };
    const loadFirst = async () => {
      await attemptLoad(() => orRefuse('Не удалось загрузить участников', load()));
      if (isShown) setLoading(false);
    };

    void loadFirst();
    const stopListening = onChatNews(
      chatId,
      () => void (isLoaded ? load() : loadFirst()),
      (userId) => findPerson(userId) !== undefined,
    );
    return () => {
      isShown = false;
      stopListening();
    };
  }, [chatId, myId, attemptLoad, changes]);

  const changeMembers = (change: (members: ChatMember[]) => ChatMember[]) =>
    changes.confirm(({ members, memberCount, ...rest }) => {
      const changed = change(members);
      const grown = changed.length - members.length;
      return { ...rest, members: changed, memberCount: memberCount === undefined ? undefined : memberCount + grown };
    });

  return { ...details, isLoading, changeMembers };
}

/** Shows the change at once. Fails when the service refuses it. */
export async function setChatPrivateAccess(chatId: string, isPrivate: boolean): Promise<void> {
  const access: ChatChange = patched(() => ({
    privateAccess: isPrivate,
    visibility: isPrivate ? 'private' : 'public',
  }));
  const send = async () => {
    const chat = await updateChatFlags(chatId, { privateAccess: isPrivate });
    if (!chat) throw new Error('The answer holds no chat');
    return chat;
  };
  const chat = await chatChanges.make([chatId], access, send);
  if (chat) useChatStore.getState().upsertChat(chat);
}

export async function setChannelComments(chatId: string, enabled: boolean): Promise<void> {
  const tell = () => {
    const isOn = findChat(chatId)?.commentsEnabled === true;
    emitAppEvent('chat-comments-setting-updated', { chatId, enabled: isOn });
  };
  const change = chatChanges.make([chatId], setCommentsEnabled(enabled), () => allowComments(chatId, enabled));
  tell();
  await change.catch((error: unknown) => {
    tell();
    throw error;
  });
  const fresh = await getChat(chatId).catch(() => null);
  if (fresh) useChatStore.getState().upsertChat(fresh);
}

/** Shows the new picture while it is being uploaded. */
export async function changeChatAvatar(chatId: string, file: File): Promise<void> {
  if (!file.type.startsWith('image/')) throw new Refusal('Загрузите изображение');
  const preview = URL.createObjectURL(file);
  let avatar: string | undefined = preview;
  const send = async () => {
    const chat = await orRefuse('Не удалось загрузить аватарку', uploadChatAvatar(chatId, file));
    // Records that were requested during the upload get the stored picture, not the local file.
    if (chat) avatar = chat.avatar;
    return chat;
  };
  try {
    const picture: ChatChange = patched(() => ({ avatar }));
    const chat = await chatChanges.make([chatId], picture, send);
    if (chat) useChatStore.getState().upsertChat(chat);
  } finally {
    setTimeout(() => URL.revokeObjectURL(preview), PICTURE_RELEASE_MS);
  }
}

/** Resolves with false when the user cancels. */
export async function deleteChatForAll(chatId: string): Promise<boolean> {
  if (!(await confirmAction('Удалить чат для всех участников? Это действие нельзя отменить.'))) return false;
  await orRefuse('Не удалось удалить', deleteChat(chatId));
  useChatStore.getState().removeChat(chatId);
  return true;
}
