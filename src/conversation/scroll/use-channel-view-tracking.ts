/*
 * Measures which channel posts stay on screen and reports them in batches. Scrolling, covered
 * panes, tab visibility and changed messages only start one shared timer. When it fires, a check
 * notes when each post was first found on screen and passes those that stayed long enough to the
 * sender. A successful report starts the timer again, so posts left over from a full batch follow.
 */
import { type RefObject, useEffect } from 'react';
import { arePanesInSight, onPanesCovered } from '../../calls/panes-in-sight';
import { isRecent } from '../../core/is-recent';
import { messagesOf, useChatStore } from '../../core/stores/chat-store';
import { isNumericId } from '../../core/text/ids';
import { reportChannelViews } from '../conversation-api';
import type { ListScroller } from '../view/list-scroller';
import { type VisibleRow, visibleRows } from '../view/scroll-anchor';

/**
 * Longer than VIEW_MS, so a post found by one check is old enough at the next: first noted at 900
 * ms, it is reported at 1,800 ms.
 */
const CHECK_DELAY_MS = 900;
const VIEW_MS = 800;
const IDS_AT_ONCE = 50;
const FAILURE_PAUSE_MS = 30_000;

type ListRef = RefObject<HTMLElement | null>;

/** Tells the service which posts of a channel were on screen long enough to count as viewed. Null for other chats. */
export function useChannelViewTracking(channelId: string | null, list: ListRef, scroller: ListScroller): void {
  useEffect(() => (channelId ? startTracking(channelId, list, scroller) : undefined), [channelId, list, scroller]);
}

function startTracking(channelId: string, listRef: ListRef, scroller: ListScroller): () => void {
  const reported = new Set<string>();
  const firstSeen = new Map<string, number>();
  let timer: ReturnType<typeof setTimeout> | undefined;
  let isSending = false;
  let isStopped = false;
  let failedAt = -Infinity;

  const schedule = () => {
    // A running timer is kept, not restarted, so steady scrolling cannot put off the check.
    if (!isStopped) timer ??= setTimeout(check, CHECK_DELAY_MS);
  };

  const check = () => {
    timer = undefined;
    const now = Date.now();
    if (isSending || isRecent(failedAt, FAILURE_PAUSE_MS)) return;
    const list = listRef.current;
    if (!list || !arePanesInSight() || useChatStore.getState().activeChatId !== channelId) {
      // Time out of sight must not count. The next event that starts the timer begins the
      // measurement anew.
      firstSeen.clear();
      return;
    }
    const onScreen = postsOnScreen(channelId, list).filter((id) => !reported.has(id));
    // A post that has left the screen loses its start time and has to stay for the full time
    // again.
    for (const id of firstSeen.keys()) if (!onScreen.includes(id)) firstSeen.delete(id);
    for (const id of onScreen) if (!firstSeen.has(id)) firstSeen.set(id, now);
    const viewed = onScreen.filter((id) => !isRecent(firstSeen.get(id) ?? now, VIEW_MS));
    if (viewed.length > 0) void send(viewed.slice(0, IDS_AT_ONCE));
    else if (onScreen.length > 0) schedule();
  };

  const send = async (messageIds: string[]) => {
    isSending = true;
    try {
      const isCounted = await reportChannelViews(channelId, messageIds);
      // This service does not count views in this channel, so no more reports are needed.
      isStopped ||= !isCounted;
      for (const id of messageIds) {
        reported.add(id);
        firstSeen.delete(id);
      }
      schedule();
    } catch {
      failedAt = Date.now(); // The first scroll after the pause reports these posts again.
    }
    isSending = false;
  };

  let messages = messagesOf(channelId);
  const stops = [
    scroller.onMove(schedule),
    onPanesCovered(schedule),
    // In a list that is shorter than the window, a new post moves nothing.
    useChatStore.subscribe(() => {
      // The store also changes for other reasons. Only a new message list for this channel matters
      // here.
      if (messagesOf(channelId) === messages) return;
      messages = messagesOf(channelId);
      schedule();
    }),
  ];
  document.addEventListener('visibilitychange', schedule);
  schedule();
  return () => {
    // Set before the cleanup, because a report still under way calls schedule when it ends and
    // would start a new timer.
    isStopped = true;
    clearTimeout(timer);
    for (const stop of stops) stop();
    document.removeEventListener('visibilitychange', schedule);
  };
}

/** The posts that are visible enough and known to the service. */
function postsOnScreen(channelId: string, list: HTMLElement): string[] {
  const { top: listTop, bottom: listBottom } = list.getBoundingClientRect();
  const top = Math.max(listTop, 0);
  const bottom = Math.min(listBottom, window.innerHeight);
  const isViewed = (row: VisibleRow) => {
    const visiblePart = Math.min(row.bottom, bottom) - Math.max(row.top, top);
    // Half of the row or 120 px is enough: 50 px of a 100 px row, 120 px of a 900 px one. The
    // first condition excludes rows without height.
    return visiblePart > 0 && visiblePart >= Math.min((row.bottom - row.top) / 2, 120);
  };
  const posts = new Set(
    messagesOf(channelId)
      .filter(isPost)
      .map(({ id }) => id),
  );
  return visibleRows(list)
    .filter((row) => posts.has(row.messageId) && isViewed(row))
    .map(({ messageId }) => messageId);
}

const isPost = ({ id, pending, parentMessageId }: { id: string; pending?: boolean; parentMessageId?: string | null }) =>
  isNumericId(id) && !pending && !parentMessageId;
