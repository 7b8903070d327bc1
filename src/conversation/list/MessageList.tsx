/*
 * Lays out the messages of the open chat by day inside a scrolling element, and gathers what the
 * rows need from the stores of the view. An open comment thread brings its own pages, and their
 * loaded stretches decide both where gaps are marked and whether the unread line may show.
 * `DayMessages` compares its props by identity, so the shared objects made here have to stay the
 * same until their content changes.
 */
import { type ReactNode, type RefObject, useMemo } from 'react';
import { useStore } from 'zustand';
import type { Chat } from '../../core/records/chat';
import type { Message } from '../../core/records/message';
import { compareMessageIds, isNumericId } from '../../core/text/ids';
import { findAgain } from '../../core/stores/chat-store';
import type { RowActions } from '../../message/bubble/row-actions';
import { cn } from '../../ui/cn';
import { OneStop } from '../../ui/layers/OneStop';
import { useMeantPresses } from '../../ui/use-meant-presses';
import { useConversationState } from '../view/conversation-state';
import type { ConversationView } from '../view/conversation-view';
import { DayMessages } from './DayMessages';
import type { Stretch } from '../history/loaded-stretches';
import { groupMessagesByDay } from '../view/message-groups';
import { visibleRows } from '../view/scroll-anchor';
import type { RowPlace } from './MessageRow';
import { useUnreadSeparator } from './use-unread-separator';
import styles from './MessageList.module.css';

interface MessageListProps {
  view: ConversationView;
  chat: Chat;
  /** The shown messages, oldest first. */
  messages: readonly Message[];
  now: Date;
  actions: RowActions;
  /**
   * The caller owns both refs. This one gets the outer element that scrolls, `content` the inner
   * one that holds the notes and the days.
   */
  list: RefObject<HTMLDivElement | null>;
  content: RefObject<HTMLDivElement | null>;
  /** The notes before the messages or in place of them. */
  children?: ReactNode;
}

/** New messages slide into place for as long. */
const SLIDE_MS = 200;

/** The scrolling messages of the open chat. */
export function MessageList({ view, chat, messages, now, actions, list, content, children }: MessageListProps) {
  const isReady = useStore(view.scroller.state, (scroller) => scroller.isReady);
  const isThreadOpen = useStore(view.comments.state, ({ postId }) => postId !== null);
  // An open thread sets the range of dates aside, so its gaps show even while a range is chosen.
  const isFiltered = useStore(view.dates.state, ({ range }) => range !== null) && !isThreadOpen;
  const { pages } = isThreadOpen ? view.comments : view.history;
  const stretches = useStore(pages.state, (state) => state.stretches);
  const selectedIds = useConversationState(view.state, (state) => state.selectedIds);
  // The id is undefined when another overlay is open or the message is not found, and then no row
  // is marked.
  const menuMessageId = useConversationState(view.state, ({ overlay }) =>
    overlay?.kind === 'message-menu' ? findAgain(chat.id, overlay.message.id)?.id : undefined,
  );
  // The offset is a plain number, such as -180 for UTC+3, so a new `now` in the same zone keeps
  // the same place object. A change of the offset renders the rows again.
  const place = useRowPlace(chat, isThreadOpen, now.getTimezoneOffset());
  const separator = useUnreadSeparator(chat, stretches);
  const days = useMemo(() => groupMessagesByDay(messages, now), [messages, now]);
  const last = messages.at(-1);
  const presses = useMeantPresses({
    list,
    readRows: visibleRows,
    content: messages,
    ownAct: last?.from === 'me' ? last.id : undefined,
    unseenMs: SLIDE_MS,
  });
  // The empty array is a new one at each rendering, but `useGaps` answers it with the shared
  // `NO_GAPS`, so the days do not render again for it.
  const gaps = useGaps(isFiltered ? [] : stretches, messages);

  return (
    <OneStop list={list} items="[data-msg-id]" startsAtEnd>
      <div
        {...presses}
        ref={list}
        tabIndex={-1}
        data-focus-ground
        className={cn(styles.list, !isReady && styles.hidden)}
      >
        <div
          ref={content}
          className={cn(styles.content, isFiltered && styles.filtered)}
          role="log"
          data-focus-frame
          // Old messages that load while scrolling would be read aloud. `NewestMessage` announces the new ones.
          aria-live="off"
          aria-label="Сообщения"
        >
          {children}
          {days.map((day) => (
            <DayMessages
              key={day.key}
              label={day.label}
              messages={day.messages}
              place={place}
              actions={actions}
              selectedIds={selectedIds}
              menuMessageId={menuMessageId}
              peerReadUpToId={chat.peerReadUpToId ?? 0}
              separatorId={separator.messageId}
              unread={separator.count}
              gaps={gaps}
            />
          ))}
        </div>
      </div>
    </OneStop>
  );
}

/** Returns the same object until one of its values changes, because every row renders again with a new one. */
function useRowPlace(chat: Chat, isThreadOpen: boolean, zone: number): RowPlace {
  // The memo depends on these values and not on the chat object, which may be replaced when
  // something else in it changes. A new field of the place has to go into the object and into the
  // dependencies, or rows would keep its old value.
  const { id, kind, name, avatar, saved, myRole, isMember, commentsEnabled } = chat;
  return useMemo(
    () => ({ id, kind, name, avatar, saved, myRole, isMember, commentsEnabled, isThreadOpen, zone }),
    [id, kind, name, avatar, saved, myRole, isMember, commentsEnabled, isThreadOpen, zone],
  );
}

/**
 * One shared map, because a new empty one would look like a change to every day.
 */
const NO_GAPS: ReadonlyMap<string, string> = new Map();

/**
 * Gaps between loaded messages. The key is the message after the gap, the value the oldest message of the stretch after
 * it.
 */
function useGaps(stretches: readonly Stretch[], messages: readonly Message[]): ReadonlyMap<string, string> {
  return useMemo(() => {
    // One stretch has nothing missing inside it, and none means that there is nothing to mark.
    if (stretches.length < 2) return NO_GAPS;
    const gaps = new Map<string, string>();
    // The first stretch has no loaded part before it, so three stretches give two gaps at most.
    // This needs the stretches in order, oldest first.
    for (const { oldestId } of stretches.slice(1)) {
      // The oldest message of a stretch may not be among the shown ones, so the first shown
      // message from there on takes its place. With `oldestId` 500 and shown messages 100, 120 and
      // 510, the entry is 510 → 500. Ids that are not numeric are passed over, as they have no
      // place in this order.
      const first = messages.find(({ id }) => isNumericId(id) && compareMessageIds(id, oldestId) >= 0);
      // A stretch without shown messages at or after its start gets no entry. When two stretches
      // find the same message, the later one replaces the entry: starts 500 and 800 with only 810
      // shown after them leave 810 → 800.
      if (first) gaps.set(first.id, oldestId);
    }
    return gaps;
  }, [stretches, messages]);
}
