/**
 * Brings the chat list to the screen, once in the life of a page. There are two lists, and both end in the chat store:
 *
 *   that of the device    `readStoredList`, from the first frame on → `showStoredList`
 *   that of the service   `refreshChatList` → `refreshChatsHttp`
 *
 * The list of the service wins, whichever comes first.
 */

import { useEffect, useState } from 'react';
import { create } from 'zustand';
import { runWhenIdle } from '../../platform/browser/idle';
import { createAnswerOrder } from '../answer-order';
import { getChatsHttp } from '../api/chats-api';
import { isAppOnline } from '../api/online';
import { cacheLoadChats, clearChatCache } from '../cache/chat-cache';
import { watchChatListCache } from '../cache/chat-cache-watchers';
import { cacheLoadFirstChats } from '../cache/first-chats';
import { hearWithin } from '../hear-within';
import { type Moment, moment } from '../moment';
import { nextChance, retryDelay } from '../on-return';
import type { Chat, ChatFolder } from '../records/chat';
import { isPlaceholderId } from '../records/chat-id';
import { useAuthStore } from '../stores/auth-store';
import { findChat, useChatStore } from '../stores/chat-store';
import { getRememberedUserId, getSignedInUserId } from '../stores/signed-in-user';
import { scheduleChatWarmup, warmUpChatList } from './chat-warmup';
import { byId, type ChatTable, showServerChats, showStoredChats, withReadablePreview } from './show-chats';

/** The first chats of a long list are drawn at the latest after this time. */
const DRAWING_MS = 300;
/** Whoever needs a fresh list asks for it when none has come for so long. */
const AWAITED_MS = 5000;
/** No other answer is as large as this list. */
const LONGEST_PAUSE_MS = 60_000;

interface LoaderState {
  /** True until there is a list to show. */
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

interface ListState extends LoaderState {
  /** The top of the user's long list. Drawn without the store until the whole list is there. */
  top: { userId: string; chats: readonly Chat[] } | null;
}

const useListState = create<ListState>()(() => ({ isLoading: true, syncing: false, top: null }));
const NO_FOLDERS: ChatFolder[] = [];

/** Loads the chats of the signed-in user, and the messages of the chats that will probably be opened. */
export function useChatListLoader(isSignedIn = true, folders: ChatFolder[] = NO_FOLDERS): ChatListLoader {
  useState(readStoredList); // Earlier than an effect, so that the first frame of the main screen already has its chats.
  useEffect(() => (isSignedIn ? startChatListLoader() : undefined), [isSignedIn]);
  useEffect(() => warmUpFolders(folders), [folders]);
  const { isLoading, syncing } = useListState();
  const hasTop = useTop() !== null;
  return { isLoading, isBlank: isLoading && !hasTop, syncing, refresh: refreshChatList };
}

/** The chats to draw. Everything else needs all chats, so it waits for the store. */
export function useDrawnChats(isListLoading: boolean): readonly Chat[] {
  const chats = useChatStore((state) => state.chats);
  const top = useTop();
  return isListLoading && top ? top : chats;
}

/** The top of the list, unless it belongs to a former user of this device. */
function useTop(): readonly Chat[] | null {
  const userId = useAuthStore(({ user }) => user?.id);
  const top = useListState((state) => state.top);
  return top !== null && top.userId === userId ? top.chats : null;
}

export function startChatListLoader(): void {
  watchChatListCache(() => !useListState.getState().isLoading);
  // Without this, a broken record would delay the next start too.
  const shown = showStoredList().catch(() => void clearChatCache());
  void loadFirstList(shown);
}

/** Until there is an answer, the list of the device stays. If it is empty, there may be chats all the same. */
async function loadFirstList(shown: Promise<void>): Promise<void> {
  for (let isLoaded = false; !isLoaded;) {
    isLoaded = await refreshChatList().then(
      () => true,
      () => false,
    );
    // A database that never answers must not keep the service from being asked again.
    await Promise.race([shown, nextChance()]);
    if (isLoaded || useChatStore.getState().chats.length > 0) {
      endLoading();
      return freshChats();
    }
    await nextChance();
  }
}

/** Call this together with showing the chats, because each change draws the list anew. */
const endLoading = (): void => useListState.setState({ isLoading: false, top: null });

// ——— The list of the device ———

let stored: { userId: string; chats: Promise<Chat[] | null> } | undefined;
/** The stored chats on screen. For the first list of the service, they are what was known before. */
let shownFromDevice: ChatTable = new Map();

/**
 * Reads the stored list of the user, or of the one whom the device remembers while the service still checks the session.
 * Of a long list, only the top is read and drawn: the result is null.
 */
function readStoredList(): Promise<Chat[] | null> {
  const userId = getSignedInUserId() ?? getRememberedUserId();
  if (!userId) return Promise.resolve([]);
  if (stored?.userId !== userId) stored = { userId, chats: readWholeOrTop(userId) };
  return stored.chats;
}

async function readWholeOrTop(userId: string): Promise<Chat[] | null> {
  const first = await cacheLoadFirstChats(userId);
  if (first.length === 0) return cacheLoadChats(userId);
  useListState.setState({ top: { userId, chats: first.map((chat) => withReadablePreview(chat)) } });
  return null;
}

async function showStoredList(): Promise<void> {
  const chats = (await readStoredList()) ?? (await readRest());
  if (chats.length === 0 || hasServerList()) return;
  showStoredChats(chats, drawnRows());
  endLoading();
  shownFromDevice = byId(chats);
  warmUpChatList(chats, currentFolders);
}

/** Reads the whole of a long list after its top was drawn, unless the service answers first. */
async function readRest(): Promise<Chat[]> {
  if (!hasServerList()) {
    shownFromDevice = drawnRows();
    const { activeChatId, upsertChat } = useChatStore.getState();
    const open = shownFromDevice.get(activeChatId ?? '');
    if (open && !findChat(open.id)) upsertChat(open);
  }
  await new Promise<void>((resolve) => runWhenIdle(resolve, DRAWING_MS));
  return hasServerList() ? [] : cacheLoadChats(getSignedInUserId() ?? '');
}

const drawnRows = (): ChatTable => byId(useListState.getState().top?.chats ?? []);

// ——— The list of the service ———

type ChatsLoadedHandler = (chats: Chat[], askedAt: Moment) => void;

const loadedHandlers = new Set<ChatsLoadedHandler>();

/** Called with every list from the service. The composer takes its drafts from there. */
export function onChatsLoaded(handler: ChatsLoadedHandler): () => void {
  loadedHandlers.add(handler);
  return () => void loadedHandlers.delete(handler);
}

/** When the list on screen was requested; 0 until the service has sent one. */
let listedAt = 0;
/** Until when events may have been lost. */
let doubtedAt = 0;

const hasServerList = (): boolean => listedAt > 0;

/** Whether the list of the service holds. Until the first one, the chats are those of the last visit. */
export const hasFreshChats = (): boolean => listedAt > doubtedAt;

/** Call this when events may have been lost. Only the next list knows again what is unread. */
export function doubtChats(): void {
  doubtedAt = moment();
}

/** Call this when messages have come or gone of which no event told. The list asks for what else was lost. */
export function recountChats(): void {
  doubtChats();
  refreshChatList().catch(freshChats);
}

let awaited: Promise<void> | undefined;

/**
 * Resolves when the list of the service holds. After a break it comes by itself, unless the service has failed. Everybody
 * shares the attempts: each topic that was opened meanwhile waits for them.
 */
export function freshChats(): Promise<void> {
  awaited ??= awaitFreshChats().finally(() => (awaited = undefined));
  return awaited;
}

async function awaitFreshChats(): Promise<void> {
  for (let looks = 1; !hasFreshChats(); looks += 1) {
    const hasCome = await hearWithin(retryDelay(looks, AWAITED_MS, LONGEST_PAUSE_MS), onChatsLoaded);
    // Without a network, the next connection brings one.
    if (!hasCome && isAppOnline()) await refreshChatList().catch(ignoreAnswer);
  }
}

let load: Promise<void> | undefined;
let nextLoad: Promise<void> | undefined;

export function refreshChatList(): Promise<void> {
  if (!load) {
    useListState.setState({ syncing: true });
    load = refreshChatsHttp()
      .then(ignoreAnswer)
      .finally(() => {
        load = undefined;
        useListState.setState({ syncing: false });
      });
    return load;
  }
  // Everybody who asks during a load shares the next one. Its own caller gets the error of the running load.
  nextLoad ??= load.catch(ignoreAnswer).then(() => {
    nextLoad = undefined;
    return refreshChatList();
  });
  return nextLoad;
}

function ignoreAnswer() {
  // The chats are in the store already.
}

const lists = createAnswerOrder();

/** Shows the list of the service, passes it on to its listeners, and then loads the messages. */
export async function refreshChatsHttp(): Promise<Chat[]> {
  const before = new Map(byId(useChatStore.getState().chats));
  const askedAt = moment();
  const isNewest = lists.ask();
  const chats = await getChatsHttp();
  if (!isNewest()) return chats;
  // The list of the device may have been shown since.
  for (const [id, chat] of shownFromDevice) if (!before.has(id)) before.set(id, chat);
  shownFromDevice = new Map();
  listedAt = askedAt;
  showServerChats(chats, { askedAt, chats: before }, drawnRows());
  endLoading();
  for (const handler of loadedHandlers) handler(chats, askedAt);
  warmUp(chats);
  return chats;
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
  useListState.setState({ top: null });
  replaceChats(wasReplaced ? records : [...others, ...records]);
  wasReplaced = true;
  await clearChatCache();
  // The load at the start of the page may have failed at the broken chats.
  refreshChatList().catch(() => {
    // The list is there already.
  });
}

// ——— Messages ———

let currentFolders = NO_FOLDERS;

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
  if (isChanged && folders.length > 0 && chats.length > 0) warmUp(chats);
}
