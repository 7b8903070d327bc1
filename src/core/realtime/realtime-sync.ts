/** Keeps the stores up to date with the service while somebody is signed in. */

import { useEffect } from 'react';
import { getSocketUrl } from '../connection/bases';
import { invalidateMessagesCache } from '../api/message-pages';
import { outdateQueries } from '../api/query-client';
import { applyServerReachable } from '../api/reachability';
import { watchMessageCache } from '../cache/chat-cache-watchers';
import { forceLogout } from '../connection/force-logout';
import { runSessionStartHandlers } from '../session';
import { startWhenIdle } from '../session-work';
import { getSignedInUserId } from '../stores/signed-in-user';
import { useAuthStore } from '../stores/auth-store';
import { useChatStore } from '../stores/chat-store';
import { useRealtimeStore } from '../stores/realtime-store';
import { asRecord } from '../text/values';
import {
  handleChatBulk,
  handleChatClear,
  handleChatDelete,
  handleChatRead,
  handleChatUpsert,
  handleFoldersUpdate,
  handlePresenceOffline,
  handlePresenceOnline,
  handleTopicDeleted,
  handleUserUpdate,
} from './chat-events';
import { inChatOrder } from './chat-event-queue';
import { doubtChats, freshChats, hasFreshChats, onChatsLoaded, refreshChatsHttp } from './chat-list-loader';
import { describeSocketConnectError } from './connect-errors';
import { CHAT_ID, readId } from './event-readers';
import {
  handleMessageDelete,
  handleMessageEdit,
  handleMessageNew,
  handleMessageStatusRemoved,
  handlePollUpdate,
} from './message-events';
import { cancelMessageRecovery, scheduleMessageRecovery } from './message-recovery';
import type { Connection } from '../connection/connection';
import { connectSoon, disconnectSocket, getSocket } from '../connection/socket';
import { createTypingTracker, type TypingTracker } from './typing-tracker';

/** The events that the service sends. */
export const SOCKET_EVENTS = {
  MESSAGE_NEW_EVENT: 'message:new',
  MESSAGE_EDIT_EVENT: 'message:edit',
  MESSAGE_DELETE_EVENT: 'message:delete',
  MESSAGE_OPERATION_EVENT: 'message:operation',
  CHAT_UPSERT_EVENT: 'chat:upsert',
  CHAT_DELETE_EVENT: 'chat:delete',
  CHAT_CLEAR_EVENT: 'chat:clear',
  CHAT_READ_EVENT: 'chat:read',
  CHAT_DRAFT_EVENT: 'chat:draft',
  CHAT_BULK_EVENT: 'chat:bulk',
  FOLDERS_UPDATE_EVENT: 'folders:update',
  TYPING_START_EVENT: 'typing:start',
  TYPING_STOP_EVENT: 'typing:stop',
  PRESENCE_ONLINE_EVENT: 'presence:online',
  PRESENCE_OFFLINE_EVENT: 'presence:offline',
  USER_UPDATE_EVENT: 'user:update',
  POLL_UPDATE_EVENT: 'poll:update',
  LOCATION_LIVE_EVENT: 'location:live',
  LOCATION_REFRESH_REQUEST_EVENT: 'location:refresh-request',
} as const;

const SESSION_END_EVENTS = ['session:ended', 'session:terminated', 'session:revoked', 'auth:revoked', 'auth:logout'];

type SocketHandlers = Record<string, (payload: unknown) => void>;

/**
 * Kept across sessions: modules such as message-copies add theirs while loading, perhaps before
 * anybody is signed in, and each start of the sync attaches the whole set again.
 */
const addedHandlers = new Set<SocketHandlers>();
/**
 * Set only while the sync runs. Without it, added handlers just wait in the set.
 */
let liveSocket: Connection | null = null;
/** Whether the line has broken since the last list that came over a sound one. */
let wasCutOff = false;

/** Adds handlers for more events while somebody is signed in. Returns a function that removes them. */
export function addSocketHandlers(handlers: SocketHandlers): () => void {
  addedHandlers.add(handlers);
  if (liveSocket) listen(liveSocket, handlers);
  return () => {
    addedHandlers.delete(handlers);
    if (liveSocket) stopListening(liveSocket, handlers);
  };
}

/** Runs the sync while enabled and signed in, and restarts it for each user. Only the main screen uses this hook. */
export function useRealtimeSync(enabled = true): void {
  const userId = useAuthStore((state) => state.user?.id);
  // The selector returns only the id, so a changed profile of the same user does not restart the
  // sync. A different id, or `enabled` turning false, runs the returned cleanup first.
  useEffect(() => (enabled && userId ? startRealtimeSync(userId) : undefined), [enabled, userId]);
}

/**
 * Starts the session work, attaches the handlers, then connects. The returned function undoes this
 * and must run before the next start, because `liveSocket` and `wasCutOff` are shared by the whole
 * module.
 */
export function startRealtimeSync(userId: string): () => void {
  watchMessageCache();
  const endSession = runSessionStartHandlers(userId);
  const socket = getSocket();
  const stopDeviceReports = startWhenIdle(async () => (await import('./device-report')).startDeviceReports, userId);
  const typing = createTypingTracker((chatId, action) => {
    useRealtimeStore.getState().setTyping(chatId, action !== null, action ?? undefined);
  });
  // The cleanup needs this same object: the connection and typing handlers are new functions in
  // each session, and `off` has to be given the functions that `on` got.
  const ownHandlers = { ...connectionHandlers(typing), ...typingHandlers(typing), ...storeHandlers };

  wasCutOff = false;
  // After a break, the first list over a working connection outdates the queries and resets the
  // flag. A list that comes while the line is still down outdates them too but leaves the flag
  // set, so the next list does it again.
  const stopWatchingLists = onChatsLoaded(() => {
    if (wasCutOff) outdateQueries();
    // Where no connection is possible, only the lists tell that time has passed.
    if (socket.connected) wasCutOff = false;
  });

  liveSocket = socket;
  // The own handlers come first, so for an event such as `message:edit` the store's handler is
  // registered before the one that corrects quotes and pins.
  for (const handlers of [ownHandlers, ...addedHandlers]) listen(socket, handlers);
  // A socket that is connected already gets its `connect` handler called by hand, since that event
  // came before the listeners.
  if (socket.connected) ownHandlers.connect();
  else connectSoon();

  return () => {
    stopWatchingLists();
    stopDeviceReports();
    endSession();
    // The listeners are still attached here, so a `disconnect` event sent during this call reaches
    // its handler.
    disconnectSocket();
    // Reads the set as it is now, which includes handlers added while the session ran.
    for (const handlers of [ownHandlers, ...addedHandlers]) stopListening(socket, handlers);
    liveSocket = null;
    typing.clear();
    // A recovery waits 1200 ms, so one may still be pending and would otherwise run after the
    // session.
    cancelMessageRecovery();
  };
}

function connectionHandlers(typing: TypingTracker) {
  const { setConnected, setConnectError } = useRealtimeStore.getState();
  return {
    connect() {
      setConnected(true);
      applyServerReachable(true);
      setConnectError(null);
      // Events between the loading of a list and the connection are lost, too.
      if (wasCutOff || hasFreshChats()) catchUp();
    },
    disconnect() {
      wasCutOff = true;
      doubtChats();
      setConnected(false);
      // Stop events may be lost with the line. Without this, a chat would show typing until the
      // 6.5 s of each person ran out.
      typing.clear();
    },
    connect_error(error: unknown) {
      // A first attempt that fails counts as a break, too, so the connection that follows catches
      // up.
      wasCutOff = true;
      const { message, isSignInRefused } = describeSocketConnectError(error, getSocketUrl());
      setConnectError(message);
      if (isSignInRefused) void forceLogout('socket_auth_error');
    },
  };
}

/**
 * Remembered pages may be outdated after a break. The open chat does not wait for the list. When that has come, everything
 * else on screen follows.
 */
function catchUp(): void {
  doubtChats();
  invalidateMessagesCache();
  const { activeChatId } = useChatStore.getState();
  // This only sets a timer: if the chat is still open after 1200 ms, it gets a hint to read its
  // page itself. Several calls within that time lead to one recovery.
  if (activeChatId) scheduleMessageRecovery(activeChatId);
  refreshChatsHttp().catch(freshChats);
}

function typingHandlers(typing: TypingTracker): SocketHandlers {
  const read = (payload: unknown) => {
    const event = asRecord(payload);
    const chatId = readId(event, ...CHAT_ID);
    const userId = readId(event, 'userId', 'user_id');
    // Events about the signed-in user, and those without a chat, are ignored.
    return chatId && userId !== getSignedInUserId() ? { chatId, userId, action: event.action } : null;
  };
  return {
    [SOCKET_EVENTS.TYPING_START_EVENT](payload) {
      const event = read(payload);
      // The action goes on unchecked, because the tracker treats unknown values as typing.
      if (event) typing.start(event.chatId, event.userId, event.action);
    },
    [SOCKET_EVENTS.TYPING_STOP_EVENT](payload) {
      const event = read(payload);
      if (event) typing.stop(event.chatId, event.userId);
    },
  };
}

const endSessionOnThisDevice = () => void forceLogout('session_ended');

/**
 * Handlers wrapped in `inChatOrder` take their turn in the queue of a chat. A poll event is not
 * queued: its handler searches the loaded messages of the chats for the id.
 */
const storeHandlers: SocketHandlers = {
  ...Object.fromEntries(SESSION_END_EVENTS.map((event) => [event, endSessionOnThisDevice])),
  [SOCKET_EVENTS.MESSAGE_NEW_EVENT]: inChatOrder(handleMessageNew),
  [SOCKET_EVENTS.MESSAGE_EDIT_EVENT]: inChatOrder(handleMessageEdit),
  [SOCKET_EVENTS.MESSAGE_DELETE_EVENT]: inChatOrder(handleMessageDelete),
  [SOCKET_EVENTS.MESSAGE_OPERATION_EVENT]: inChatOrder(handleMessageDelete),
  'message-status-removed': inChatOrder(handleMessageStatusRemoved),
  [SOCKET_EVENTS.POLL_UPDATE_EVENT]: handlePollUpdate,
  [SOCKET_EVENTS.CHAT_UPSERT_EVENT]: inChatOrder(handleChatUpsert),
  [SOCKET_EVENTS.CHAT_DELETE_EVENT]: inChatOrder(handleChatDelete),
  [SOCKET_EVENTS.CHAT_CLEAR_EVENT]: inChatOrder(handleChatClear),
  [SOCKET_EVENTS.CHAT_READ_EVENT]: inChatOrder(handleChatRead),
  [SOCKET_EVENTS.CHAT_BULK_EVENT]: handleChatBulk,
  'chat-topic-deleted': inChatOrder(handleTopicDeleted),
  [SOCKET_EVENTS.FOLDERS_UPDATE_EVENT]: handleFoldersUpdate,
  [SOCKET_EVENTS.PRESENCE_ONLINE_EVENT]: handlePresenceOnline,
  [SOCKET_EVENTS.PRESENCE_OFFLINE_EVENT]: handlePresenceOffline,
  [SOCKET_EVENTS.USER_UPDATE_EVENT]: handleUserUpdate,
};

function listen(socket: Connection, handlers: SocketHandlers): void {
  for (const [event, handler] of Object.entries(handlers)) socket.on(event, handler);
}

function stopListening(socket: Connection, handlers: SocketHandlers): void {
  for (const [event, handler] of Object.entries(handlers)) socket.off(event, handler);
}
