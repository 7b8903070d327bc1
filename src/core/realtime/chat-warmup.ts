/** Loads messages of the chats that people are most likely to open, so that these chats open without waiting. */

import { runWhenIdle } from '../../platform/browser/idle';
import { getMessages, getMessagesBulk, type MessagesPage } from '../api/message-pages';
import { cacheLoadMessages } from '../cache/chat-cache';
import type { Chat, ChatFolder } from '../records/chat';
import { runWorkers } from '../run-workers';
import { prepareMessages } from '../secret/prepare-messages';
import { isAfterEnd } from '../stores/chat-merge';
import { findChat, messagesOf, useChatStore } from '../stores/chat-store';
import { newestMessageId } from '../text/ids';

const CACHED_CHATS = 32;
const CACHED_CHATS_AT_ONCE = 6;
const SAME_CHATS_PAUSE_MS = 12_000;

interface WarmupSections {
  main: Chat[];
  foldered: Chat[];
  archived: Chat[];
}

/** Sorts the chats by how likely they are to be opened. In each section, unread chats come first, then pinned ones. */
export function splitChatsForWarmup(chats: readonly Chat[], folders: readonly ChatFolder[]): WarmupSections {
  const folderedIds = new Set(folders.flatMap(({ chatIds }) => chatIds.map(String)));
  const rank = ({ unread, manualUnread, pinned }: Chat) => (unread > 0 || manualUnread ? 0 : 2) + (pinned ? 0 : 1);
  const sorted = [...chats].sort((a, b) => rank(a) - rank(b));
  return {
    main: sorted.filter(({ archived, id }) => !archived && !folderedIds.has(id)),
    foldered: sorted.filter(({ archived, id }) => !archived && folderedIds.has(id)),
    archived: sorted.filter(({ archived }) => archived),
  };
}

/** The chats whose cached messages were read. The list comes from the device and from the service. */
const readChats = new Set<string>();

/** Loads messages from this device's cache when the page is idle, for the first chats earlier than for the others. */
export function warmUpChatList(chats: readonly Chat[], folders: readonly ChatFolder[]): void {
  const { main, foldered, archived } = splitChatsForWarmup(chats, folders);
  const likely = [...main, ...foldered, ...archived].slice(0, CACHED_CHATS);
  const warm = (part: Chat[], workers: number) => void warmChatsFromCache(part, workers);
  runWhenIdle(() => warm(likely.slice(0, CACHED_CHATS_AT_ONCE), 2), 300);
  if (likely.length > CACHED_CHATS_AT_ONCE) runWhenIdle(() => warm(likely.slice(CACHED_CHATS_AT_ONCE), 1), 1800);
}

const recentChoices = new Set<string>();

/** Loads messages from the service, one section after the other, so that the open chat does not have to wait. */
export function scheduleChatWarmup(chats: readonly Chat[], folders: readonly ChatFolder[]): void {
  const after = (delayMs: number, task: () => void) => setTimeout(task, delayMs);
  after(650, () => {
    const sections = splitChatsForWarmup(chats, folders);
    const main = sections.main.slice(0, 5);
    const foldered = sections.foldered.slice(0, 5);
    const archived = sections.archived.slice(0, 3);
    const choice = [...main, ...foldered, ...archived].map(({ id }) => id).join();
    if (!choice || recentChoices.has(choice)) return;
    recentChoices.add(choice);
    setTimeout(() => recentChoices.delete(choice), SAME_CHATS_PAUSE_MS);

    void warmChatsBulk(main, 2);
    after(3600, () => void warmChatsBulk(foldered, 2));
    after(6500, () => void warmChatsBulk(archived, 1));
  });
}

async function warmChatsFromCache(chats: readonly Chat[], workers: number): Promise<void> {
  await runWorkers(chats, workers, async ({ id, kind }) => {
    if (kind === 'secret' || !isEmptyAndClosed(id) || readChats.has(id)) return;
    readChats.add(id);
    const cached = await cacheLoadMessages(id);
    // Leaves out cached messages that are newer than the last message in the chat list: they were deleted.
    const lastMessageId = findChat(id)?.lastMessageId;
    const messages = cached.filter((message) => message.parentMessageId || !isAfterEnd(message.id, lastMessageId));
    if (messages.length === 0 || !isEmptyAndClosed(id)) return;
    useChatStore.getState().setMessages(id, messages);
  });
}

async function warmChatsBulk(chats: readonly Chat[], workers: number): Promise<void> {
  const closed = chats.filter(({ id }) => !isOpen(id));
  if (closed.length === 0) return;
  const newestKnownIds = new Map(closed.map(({ id }) => [id, newestMessageId(messagesOf(id))]));
  const pages = await getMessagesBulk(closed.map(({ id }) => id)).catch(() => new Map<string, MessagesPage>());
  await runWorkers(closed, workers, async (chat) => {
    // If the common request fails, each chat is asked for separately.
    const page = pages.size > 0 ? pages.get(chat.id) : await getMessages(chat.id).catch(() => undefined);
    if (!page || page.messages.length === 0) return;
    const messages = await prepareMessages(chat.id, page.messages);
    // The open chat loads its own messages.
    if (isOpen(chat.id)) return;
    const newestKnownId = newestKnownIds.get(chat.id);
    useChatStore.getState().replaceLatestMessages(chat.id, messages, page.prevCursor !== null, { newestKnownId });
  });
}

const isOpen = (chatId: string) => useChatStore.getState().activeChatId === chatId;
const isEmptyAndClosed = (chatId: string) => !isOpen(chatId) && messagesOf(chatId).length === 0;
