/**
 * The operations of the dialog for a new chat. Each one adds the chat to the store and resolves with its id, or with
 * null when the service sends no id. Failures are thrown as a `Refusal`.
 */

import { getChatsHttp } from '../../core/api/chats-api';
import { createOnce } from '../../core/api/create-once';
import {
  createBotAccount,
  createChannelChat,
  createGroupChat,
  createSecretChat,
  openOwnBot,
} from '../../core/api/new-chats-api';
import { clearChatMessageCache } from '../../core/cache/chat-cache';
import type { Chat, ChatKind } from '../../core/records/chat';
import type { SearchEntry } from '../../core/records/user';
import { useChatStore } from '../../core/stores/chat-store';
import { findDirectChat } from '../../chats/direct-chat';
import { findLoginFault } from '../../chats/login-rules';
import { orRefuse, Refusal } from '../../ui/layers/refusals';
import { showInAppToast } from '../../ui/layers/in-app-toast';

/**
 * The values as typed. The submit functions trim the name and check the login themselves.
 */
export interface NewChatFields {
  name: string;
  login: string;
  description: string;
  members: readonly SearchEntry[];
}

/** Starts the private chat with a person. A placeholder represents it until the first message creates the chat. */
export function startDirectChat({ id, name, username, avatar }: SearchEntry): string {
  // An empty username becomes undefined, so the chat is looked up without a login.
  const chat = findDirectChat(id, { name, avatar, login: username || undefined });
  useChatStore.getState().upsertChat(chat);
  return chat.id;
}

export async function startSecretChat({ id }: SearchEntry): Promise<string | null> {
  const chat = await orRefuse('Не удалось создать секретный чат', createSecretChat(id));
  // Without a chat there is nothing to store, and the null tells the caller that there is nothing
  // to open.
  if (!chat) return null;
  // Must finish before the chat enters the store; otherwise the chat could be opened while old
  // cached messages for its id still exist.
  await clearChatMessageCache(chat.id);
  return keep({ ...chat, messages: [] });
}

export async function submitNewGroup({ name, login, members }: NewChatFields): Promise<string | null> {
  // The checks run before any request, so a blank name or a faulty login is refused without
  // creating anything.
  const title = requireText(name, 'Введите название группы');
  checkLogin(login);
  const memberIds = members.map(({ id }) => id);
  const creating = createOnce({
    wish: ['group', title, login, memberIds],
    known: chatIds(),
    // Looks for a group that already exists on the service. Such a result does not say who could
    // not be added, so the missing list is empty and no toast appears.
    find: async (known) => {
      const chat = await findOwnNew('group', title, known);
      return chat && { chat, missingIds: [] };
    },
    create: () => createGroupChat(title, memberIds, login),
  });
  const { chat, missingIds } = await orRefuse('Не удалось создать группу', creating);
  // Turns ids back into names: with Anna as 1 and Boris as 2, missing ids of [2] give "Boris".
  const missing = members.filter(({ id }) => missingIds.includes(id)).map((member) => member.name);
  // Members who could not be added do not make the creation fail: the toast names them and the
  // group is still stored.
  if (chat && missing.length > 0) {
    showInAppToast({ title: 'Не удалось добавить', body: missing.join(', '), tone: 'error' });
  }
  return keep(chat);
}

export async function submitNewChannel({ name, login, description }: NewChatFields): Promise<string | null> {
  const title = requireText(name, 'Введите название канала');
  checkLogin(login);
  // The ids in the store are read here, before creation starts, so that a new channel can be told
  // from an older one with the same title.
  const creating = createOnce({
    wish: ['channel', title, login, description],
    known: chatIds(),
    find: (known) => findOwnNew('channel', title, known),
    create: () => createChannelChat(title, description.trim(), login),
  });
  return keep(await orRefuse('Не удалось создать канал', creating));
}

export async function submitNewBot({ name, login, description }: NewChatFields): Promise<string | null> {
  const botName = requireText(name, 'Введите имя бота');
  const username = requireText(login, 'Введите login бота');
  checkLogin(username);
  // A bot is looked up by its username, so neither the title nor a list of known chats is needed
  // to find it again.
  const creating = createOnce({
    wish: ['bot', username],
    known: null,
    find: () => openOwnBot(username),
    create: () => createBotAccount(botName, username, description.trim() || undefined),
  });
  return keep(await orRefuse('Не удалось создать бота', creating));
}

const chatIds = (): readonly string[] => useChatStore.getState().chats.map(({ id }) => id);

/**
 * Fetches the chat list and takes the first chat of this kind and exact title that the user owns
 * and that was not known before. If '5' is known and both '5' and '9' match, the result is '9'.
 */
async function findOwnNew(kind: ChatKind, title: string, known: readonly string[]): Promise<Chat | undefined> {
  const isWanted = (chat: Chat) => chat.kind === kind && chat.name === title && chat.myRole === 'owner';
  return (await getChatsHttp()).find((chat) => isWanted(chat) && !known.includes(chat.id));
}

function keep(chat: Chat | null): string | null {
  if (!chat) return null;
  useChatStore.getState().upsertChat(chat);
  return chat.id;
}

/**
 * Returns the trimmed text, so "  Team " becomes "Team"; text of spaces alone throws the demand as
 * a refusal.
 */
function requireText(text: string, demand: string): string {
  const given = text.trim();
  if (!given) throw new Refusal(demand);
  return given;
}

/**
 * An empty login passes, because groups and channels may go without one. The bot function demands
 * a login before it gets here.
 */
function checkLogin(login: string): void {
  const fault = login && findLoginFault(login);
  if (fault) throw new Refusal(fault);
}
