/** Loads the chat list after the sign-in: at once from this device, and then from the service. */

import { useEffect, useState } from 'react';
import { create } from 'zustand';
import { runWhenIdle } from '../../platform/idle';
import { getChatsHttp } from '../api/chats-api';
import { invalidateMessagesCache } from '../api/message-pages';
import { cacheLoadChats, clearChatCache, clearChatMessageCache } from '../cache/chat-cache';
import { watchChatListCache } from '../cache/chat-cache-watchers';
import { cacheLoadFirstChats } from '../cache/first-chats';
import type { Chat, ChatFolder } from '../records/chat';
import { isPlaceholderId } from '../records/chat-id';
import { isEncryptedText } from '../secret/cipher';
import { decryptSecretPreview, HIDDEN_PREVIEW } from '../secret/prepare-messages';
import { getRememberedUserId, getSignedInUserId } from '../stores/signed-in-user';
import { useAuthStore } from '../stores/auth-store';
import { withDeletedEnd } from '../stores/chat-merge';
import { findChat, patchChat, useChatStore } from '../stores/chat-store';
import { hasFieldsOf } from '../text/same-data';
import { scheduleChatWarmup, warmUpChatList } from './chat-warmup';

/** The first chats of a long list are drawn at the latest after this time. */
const DRAWING_MS = 300;

type ChatsLoadedHandler = (chats: Chat[]) => void;

const loadedHandlers = new Set<ChatsLoadedHandler>();

/** Called with every list from the service. The composer takes its drafts from there. */
export function onChatsLoaded(handler: ChatsLoadedHandler): () => void {
  loadedHandlers.add(handler);
  return () => void loadedHandlers.delete(handler);
}

/** Whether the service has sent its list. Until then, the chats are those of the last visit. */
export const hasFreshChats = (): boolean => currentRun?.hasServerList ?? true;

/** Resolves when the service has sent its list. */
export async function freshChats(): Promise<void> {
  if (hasFreshChats()) return;
  await new Promise<void>((resolve) => {
    const stop = onChatsLoaded(() => {
      stop();
      resolve();
    });
  });
}

interface LoaderState {
  /** True until there is a list to show, or the loading has failed. */
  isLoading: boolean;
  /** Whether the list of the service is loading. */
  syncing: boolean;
}

export interface ChatListLoader extends LoaderState {
  /** True until there is anything to draw. A long list is drawn before it has loaded. */
  isBlank: boolean;
  /** Loads the list again. A load that is already running may miss the latest changes, so the new load follows it. */
  refresh: () => Promise<void>;
}

interface OwnedState extends LoaderState {
  /** The owner of the list. */
  userId: string | null;
  /** The top of a long list, drawn until the whole list is there. */
  first: FirstChats | null;
}

interface FirstChats {
  userId: string;
  chats: Chat[];
}

const useLoaderState = create<OwnedState>()(() => ({ userId: null, isLoading: true, syncing: false, first: null }));
const NO_FOLDERS: ChatFolder[] = [];

/** Loads the chats of the signed-in user, and the messages of the chats that will probably be opened. */
export function useChatListLoader(enabled = true, folders: ChatFolder[] = NO_FOLDERS): ChatListLoader {
  const userId = useAuthStore((state) => state.user?.id);
  const { userId: loadedFor, isLoading, syncing, first } = useLoaderState();
  useState(readEarly); // Earlier than an effect, so that the first frame of the main screen already has its chats.
  useEffect(() => startChatListLoader(enabled && userId !== undefined), [enabled, userId]);
  useEffect(() => warmUpFolders(folders), [folders]);
  // The loader starts only after the first frame, and that frame must not show an empty list.
  const isStarting = enabled && userId !== undefined && userId !== loadedFor;
  const isBlank = (isLoading || isStarting) && (first === null || first.userId !== userId);
  return { isLoading: isLoading || isStarting, isBlank, syncing, refresh: refreshChatList };
}

/** The chats to draw. The top of a long list stays out of the store, because everything else needs all chats. */
export function useDrawnChats(isListLoading: boolean): Chat[] {
  const userId = useAuthStore(({ user }) => user?.id);
  const chats = useChatStore((state) => state.chats);
  const first = useLoaderState((state) => state.first);
  return isListLoading && first !== null && first.userId === userId ? first.chats : chats;
}

/** One start of the loader for one user. */
interface LoaderRun {
  isCurrent: () => boolean;
  hasServerList: boolean;
  /** The running load, and the next one for all requests that came meanwhile. */
  load?: Promise<void>;
  nextLoad?: Promise<void>;
}

let currentRun: LoaderRun | null = null;
let currentFolders = NO_FOLDERS;

/** Starts with an empty store, so that nobody sees the chats of the previous account. */
export function startChatListLoader(isSignedIn: boolean): () => void {
  watchChatListCache(() => !useLoaderState.getState().isLoading);
  useChatStore.getState().resetForAccount();
  useLoaderState.setState({ userId: isSignedIn ? getSignedInUserId() : null, isLoading: isSignedIn, syncing: false });
  if (!isSignedIn) {
    useLoaderState.setState({ first: null });
    readEarly();
    return () => undefined;
  }

  const run: LoaderRun = { isCurrent: () => currentRun === run, hasServerList: false };
  currentRun = run;
  // Without this, a broken record would delay the next start too.
  const cached = showCachedChats(run).catch(() => void clearChatCache());
  // Without an answer, the cached list stays.
  refreshChatList().catch(() => cached.then(() => endLoading(run)));
  return () => {
    if (currentRun === run) currentRun = null;
  };
}

/** Call this together with showing the chats, because each change draws the list anew. */
function endLoading(run: LoaderRun): void {
  if (run.isCurrent()) useLoaderState.setState({ isLoading: false, first: null });
}

export async function refreshChatList(): Promise<void> {
  const run = currentRun;
  if (!run) return;
  if (run.load) {
    run.nextLoad ??= run.load
      .catch(() => undefined) // The caller of the running load gets the error.
      .then(() => {
        run.nextLoad = undefined;
        return run.isCurrent() ? refreshChatList() : undefined;
      });
    await run.nextLoad;
    return;
  }
  run.load = loadFor(run).finally(() => {
    run.load = undefined;
  });
  await run.load;
}

let wasReplaced = false;

/**
 * Called when the list cannot be drawn. The chats stay until the service has sent its list, because the next attempt may
 * succeed with them. The open chat and chats that only this device knows stay even then, unless the new list fails too.
 */
export async function replaceChatList(): Promise<void> {
  const listed = await getChatsHttp();
  const { activeChatId, chats, replaceChats } = useChatStore.getState();
  const known = byId(chats);
  const isListed = new Set(listed.map(({ id }) => id));
  const others = chats.filter(({ id }) => !isListed.has(id) && (id === activeChatId || isPlaceholderId(String(id))));
  const records = listed.map((chat) => ({
    ...withReadablePreview(chat),
    messages: known.get(chat.id)?.messages,
  }));
  useLoaderState.setState({ first: null });
  replaceChats(wasReplaced ? records : [...others, ...records]);
  wasReplaced = true;
  await clearChatCache();
  // The load at the start of the page may have failed at the broken chats.
  refreshChatList().catch(() => {
    // The list is there already.
  });
}

async function loadFor(run: LoaderRun): Promise<void> {
  useLoaderState.setState({ syncing: true });
  try {
    await refreshChatsHttp(run.isCurrent);
  } finally {
    if (run.isCurrent()) useLoaderState.setState({ syncing: false });
  }
}

let earlyRead: { userId: string; chats: ReturnType<typeof readCachedChats> } | null = null;

/** Reads the cached list of a remembered user while the service is still checking the session. */
function readEarly(): void {
  const userId = getSignedInUserId() ?? getRememberedUserId();
  if (earlyRead?.userId === userId) return;
  earlyRead = userId ? { userId, chats: readCachedChats(userId) } : null;
}

/** The cached list. Of a long list, only the first chats are read and drawn: the result is null. */
async function readCachedChats(userId: string): Promise<Chat[] | null> {
  const first = await cacheLoadFirstChats(userId);
  if (first.length === 0) return cacheLoadChats(userId);
  useLoaderState.setState({ first: { userId, chats: first.map((chat) => withReadablePreview(chat)) } });
  return null;
}

type KnownChats<T = Pick<Chat, 'unread' | 'lastMessageId'>> = ReadonlyMap<string, T>;

/** Shows the list of the device, unless the list of the service came first. */
let cachedChats: KnownChats = new Map();

const byId = (chats: readonly Chat[]): KnownChats<Chat> => new Map(chats.map((chat) => [chat.id, chat]));

async function showCachedChats(run: LoaderRun): Promise<void> {
  const userId = getSignedInUserId() ?? '';
  const early = earlyRead?.userId === userId ? earlyRead.chats : undefined;
  earlyRead = null;
  const chats = (await (early ?? readCachedChats(userId))) ?? (await readWhenDrawn(run, userId));
  if (chats.length === 0 || run.hasServerList || !run.isCurrent()) return;
  showChats(chats, run.isCurrent);
  endLoading(run);
  cachedChats = byId(chats);
  warmUpChatList(chats, currentFolders);
}

/** Reads the whole of a long list after its first chats were drawn, unless the service answers first. */
async function readWhenDrawn(run: LoaderRun, userId: string): Promise<Chat[]> {
  if (!run.hasServerList && run.isCurrent()) {
    const { activeChatId, upsertChat } = useChatStore.getState();
    const first = byId(useLoaderState.getState().first?.chats ?? []);
    const open = first.get(activeChatId ?? '');
    if (open && !findChat(open.id)) upsertChat(open);
    cachedChats = first;
  }
  await new Promise<void>((resolve) => runWhenIdle(resolve, DRAWING_MS));
  return run.hasServerList ? [] : cacheLoadChats(userId);
}

/** Stores the list of the service, passes it on to its listeners, and then loads the messages. */
export async function refreshChatsHttp(isCurrent = () => true): Promise<Chat[]> {
  const knownBefore = byId(useChatStore.getState().chats);
  const listed = await getChatsHttp();
  if (!isCurrent()) return listed;
  if (currentRun) currentRun.hasServerList = true;
  const known = byId(useChatStore.getState().chats);
  const chats = listed.map((chat) =>
    followDeletions(chat, known.get(chat.id), knownBefore.get(chat.id) ?? cachedChats.get(chat.id)),
  );
  const isListed = new Set(chats.map(({ id }) => id));
  const joined = [...known.values()].filter(
    ({ id }) => !isListed.has(id) && !knownBefore.has(id) && !cachedChats.has(id),
  );
  cachedChats = new Map();
  // The list may lack a chat that was opened or joined after the request.
  showChats([...joined, ...chats], isCurrent, knownBefore);
  if (currentRun) endLoading(currentRun);
  for (const handler of loadedHandlers) handler(chats);
  warmUp(chats);
  return chats;
}

/** Removes last messages that were known before the request and are missing in the list: the service has deleted them. */
function followDeletions(listed: Chat, known: Chat | undefined, before?: Pick<Chat, 'lastMessageId'>): Chat {
  if (!known || !before || known.lastMessageId !== before.lastMessageId) return listed;
  const chat = withDeletedEnd(known, listed);
  if (chat !== listed) {
    invalidateMessagesCache(chat.id);
    void clearChatMessageCache(chat.id);
  }
  return chat;
}

function warmUp(chats: Chat[]): void {
  warmUpChatList(chats, currentFolders);
  runWhenIdle(() => scheduleChatWarmup(chats, currentFolders), 1200);
}

/** The folder objects change with all settings. Only new chats in them need a warm-up. */
function warmUpFolders(folders: ChatFolder[]): void {
  const contents = (list: ChatFolder[]) => list.map(({ id, chatIds }) => `${id}:${chatIds.join()}`).join('|');
  const isChanged = contents(folders) !== contents(currentFolders);
  currentFolders = folders;
  const { chats } = useChatStore.getState();
  if (isChanged && folders.length > 0 && currentRun && chats.length > 0) warmUp(chats);
}

/** Decrypts the last messages of secret chats. The list does not wait for this. */
function showChats(chats: Chat[], isCurrent: () => boolean, knownBefore?: KnownChats): void {
  const { setChats, chats: knownChats } = useChatStore.getState();
  const knownById = byId(knownChats);
  const drawnById = byId(useLoaderState.getState().first?.chats ?? []);
  const shown = chats.map((chat) => {
    const known = knownById.get(chat.id);
    // Messages that came while the list was loading are newer than the list.
    const isCountNewer = known && knownBefore?.has(chat.id) && knownBefore.get(chat.id)?.unread !== known.unread;
    const counted = isCountNewer ? { ...chat, unread: known.unread } : chat;
    const shownChat = withReadablePreview(counted, known);
    // The same record spares its row the second drawing.
    const drawn = drawnById.get(chat.id);
    return drawn && hasFieldsOf(drawn, shownChat) ? drawn : shownChat;
  });
  setChats(shown);
  for (const chat of chats) if (isEncryptedText(chat.preview)) void showSecretPreview(chat, isCurrent);
}

/** The service has only the encrypted text of a secret chat, and the browser's cache has no text at all. */
const isPreviewHidden = ({ kind, preview, lastMessageId }: Chat): boolean =>
  kind === 'secret' && lastMessageId !== undefined && (!preview || isEncryptedText(preview));

function withReadablePreview(chat: Chat, known?: Chat): Chat {
  if (!isPreviewHidden(chat)) return chat;
  const isSameMessage = known !== undefined && known.lastMessageId === chat.lastMessageId;
  return { ...chat, preview: isSameMessage ? known.preview : HIDDEN_PREVIEW };
}

async function showSecretPreview(secretChat: Chat, isCurrent: () => boolean): Promise<void> {
  const { id, lastMessageId, preview } = await decryptSecretPreview(secretChat);
  const chat = findChat(id);
  if (!chat || chat.lastMessageId !== lastMessageId || !isCurrent()) return;
  patchChat(id, { preview });
}
