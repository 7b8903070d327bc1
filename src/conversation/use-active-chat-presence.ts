/*
 * Tells the service over the socket whether the chat is in sight and scrolled to its end, and
 * reloads the history when the loaded page has grown old. startPresence attaches the listeners and
 * a timer for one chat and topic, and returns the function that undoes them. The effect runs this
 * pair again when the view or the topic changes.
 */
import { useEffect } from 'react';
import { arePanesInSight, onPanesCovered } from '../calls/panes-in-sight';
import { emitAsUser } from '../core/api/sender';
import { isMessagesPageFresh } from '../core/api/message-pages';
import { onAppEvent } from '../core/events';
import { isRecent } from '../core/is-recent';
import { isPageForeground } from '../core/connection/foreground';
import { connectSocket, getSocket } from '../core/connection/socket';
import { reloadHistory } from './view/conversation-state';
import type { ConversationView } from './view/conversation-view';
import { onReturn } from '../core/on-return';
import { syncActiveChatToServiceWorker } from '../notifications/worker-messages';

const HEARTBEAT_MS = 15_000;
const STALE_PAGE_MS = 10_000;
const REFRESH_PAUSE_MS = 12_000;

/** Tells the service which chat is on screen, and loads the newest messages again after a break. */
export function useActiveChatPresence(view: ConversationView, topicId: string | null): void {
  useEffect(() => startPresence(view, topicId), [view, topicId]);
}

function startPresence({ chatId, scroller, state }: ConversationView, topicId: string | null): () => void {
  const socket = getSocket();
  // The last reported position. Null differs from both true and false, so after an inactive report
  // the next scroll update in sight is sent whatever it says.
  let reportedAtBottom: boolean | null = null;
  // Starts at the present time, so a sync right after the chat opens does not reload it.
  let refreshedAt = Date.now();
  let connects = 0;

  // Nothing is sent while disconnected: every new connection starts with the present state.
  const send = (event: string, payload: object) => socket.connected && emitAsUser(event, payload);
  const sendActive = () => {
    const { isAtBottom } = scroller.state.getState();
    reportedAtBottom = isAtBottom;
    send('chat:active', { chatId, atBottom: isAtBottom });
    if (socket.connected) syncActiveChatToServiceWorker(chatId);
  };
  const sendInactive = () => {
    reportedAtBottom = null;
    send('chat:inactive', { chatId });
    syncActiveChatToServiceWorker(null);
  };
  const sendPresence = () => (arePanesInSight() ? sendActive() : sendInactive());
  // Runs on blur as well as on return, so it works out the present state instead of assuming one.
  // Only a page in the foreground reconnects.
  const handleReturn = () => {
    sendPresence();
    if (isPageForeground()) connectSocket();
  };
  const isStale = () => !isMessagesPageFresh(chatId, null, STALE_PAGE_MS, topicId);

  const handleConnect = () => {
    sendPresence();
    connects += 1;
    if (connects > 1 && isPageForeground() && isStale()) reloadHistory(state);
  };
  const handleSync = ({ activeChatId }: { activeChatId: string | null }) => {
    // A sync that names no chat counts for this one too. A reload needs a page older than 10
    // seconds and a pause of 12 seconds since the last reload made here.
    if ((activeChatId && activeChatId !== chatId) || !isStale() || isRecent(refreshedAt, REFRESH_PAUSE_MS)) return;
    // Set before the reload, so that another sync arriving meanwhile does not start a second one.
    refreshedAt = Date.now();
    reloadHistory(state);
  };
  const reportAtBottom = ({ isAtBottom }: { isAtBottom: boolean }) => {
    // The scroller's state may change for other reasons; only a new position at or away from the
    // end is worth a message.
    if (isAtBottom !== reportedAtBottom && arePanesInSight()) sendActive();
  };

  const heartbeat = setInterval(() => {
    if (arePanesInSight()) sendActive();
  }, HEARTBEAT_MS);
  const stops = [
    scroller.state.subscribe(reportAtBottom),
    onReturn(handleReturn),
    // While the lock or a call covers the chat, the user needs notifications about it.
    onPanesCovered(sendPresence),
    onAppEvent('chat-app-pause', sendInactive),
    onAppEvent('chat-background-sync', handleSync),
  ];
  socket.on('connect', handleConnect);
  window.addEventListener('blur', handleReturn);
  // The socket may be connected already, and then no connect event would bring the first report.
  sendPresence();

  return () => {
    clearInterval(heartbeat);
    for (const stop of stops) stop();
    socket.off('connect', handleConnect);
    window.removeEventListener('blur', handleReturn);
    // Comes after the listeners are gone, so none of them can report this chat as active again.
    // React cleans up before it runs the next effect, so the next chat's report follows this one.
    sendInactive();
  };
}
