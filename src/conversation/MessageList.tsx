/*
 * Draws the shown messages in sections by day, with marks where loaded history has a hole and
 * where the unread messages begin. Pages come from the comments while a thread is open and
 * otherwise from the history; their stretches give the gaps. Gaps and the unread separator also
 * cut the runs of neighbouring messages, so each row learns whether it starts or ends a run. The
 * scroller controls when the list becomes visible.
 */
import { Fragment, type ReactNode, type RefObject, useMemo } from 'react';
import { useStore } from 'zustand';
import type { Chat } from '../core/records/chat';
import type { Message } from '../core/records/message';
import { compareMessageIds, isNumericId } from '../core/text/ids';
import { cn } from '../ui/cn';
import { useConversationState } from './conversation-state';
import type { ConversationView } from './conversation-view';
import type { Stretch } from './loaded-stretches';
import { groupMessagesByDay, isSameRun } from './message-groups';
import { MessageRow, type RowActions, type RowPlace } from './MessageRow';
import { useUnreadSeparator } from './use-unread-separator';
import styles from './MessageList.module.css';

interface MessageListProps {
  view: ConversationView;
  chat: Chat;
  /** Those that are shown, oldest first. */
  messages: readonly Message[];
  now: Date;
  actions: RowActions;
  list: RefObject<HTMLDivElement | null>;
  content: RefObject<HTMLDivElement | null>;
  /** What stands before the messages, or in place of them. */
  children?: ReactNode;
}

/** The scrolling messages of the open chat. */
export function MessageList({ view, chat, messages, now, actions, list, content, children }: MessageListProps) {
  // Until the scroller is ready the list is hidden by a class but still rendered, so both refs
  // already point to their elements.
  const isReady = useStore(view.scroller.state, (scroller) => scroller.isReady);
  const isThreadOpen = useStore(view.comments.state, ({ postId }) => postId !== null);
  const { pages } = isThreadOpen ? view.comments : view.history;
  const stretches = useStore(pages.state, (state) => state.stretches);
  // Null means that nothing is being selected. An empty set still counts as select mode, with no
  // row marked.
  const selectedIds = useConversationState(view.state, (state) => state.selectedIds);
  const place = useRowPlace(chat, isThreadOpen);
  const separator = useUnreadSeparator(view.history, chat);
  // `now` is compared by identity, so a parent that passes a new Date at every render makes the
  // days be grouped anew each time.
  const days = useMemo(() => groupMessagesByDay(messages, now), [messages, now]);
  const gaps = useMemo(() => findGaps(stretches, messages), [stretches, messages]);

  const renderMessageRow = (message: Message, index: number, day: readonly Message[]) => {
    const next = day[index + 1];
    // A mark drawn above a message must also end the run before it. With 5, 6 and 7 in one run and
    // the separator at 6, row 5 ends its run and row 6 starts a new one.
    const hasBreakBefore = ({ id }: Message) => id === separator.messageId || gaps.has(id);
    return (
      <Fragment key={rowKey(message)}>
        {gaps.has(message.id) && <div className={styles.gap} data-gap-before={gaps.get(message.id)} />}
        {message.id === separator.messageId && <div className={styles.unread}>{separator.count} непрочитанных</div>}
        <MessageRow
          message={message}
          place={place}
          actions={actions}
          startsRun={hasBreakBefore(message) || !isSameRun(day[index - 1], message)}
          endsRun={!next || hasBreakBefore(next) || !isSameRun(message, next)}
          isSelected={selectedIds?.has(message.id) ?? false}
          isSelecting={selectedIds !== null}
          isRead={isReadByPeer(message, chat)}
        />
      </Fragment>
    );
  };

  return (
    <div ref={list} className={cn(styles.list, !isReady && styles.hidden)}>
      <div ref={content} className={styles.content} role="log" aria-label="Сообщения">
        {children}
        {days.map((day) => (
          <section key={day.key} aria-label={day.label}>
            <div className={styles.day}>{day.label}</div>
            {day.messages.map(renderMessageRow)}
          </section>
        ))}
      </div>
    </div>
  );
}

/** The same for as long as nothing in it changes, since every row is drawn anew with it. */
function useRowPlace({ id, kind, name, avatar, myRole, isMember, commentsEnabled }: Chat, isThreadOpen: boolean) {
  // A further field for the rows has to be added to the parameters, the object and the
  // dependencies; left out of the last, it would go stale.
  return useMemo<RowPlace>(
    () => ({ id, kind, name, avatar, myRole, isMember, commentsEnabled, isThreadOpen }),
    [id, kind, name, avatar, myRole, isMember, commentsEnabled, isThreadOpen],
  );
}

/** By the message after each gap, the stretch that begins there. */
function findGaps(stretches: readonly Stretch[], messages: readonly Message[]): Map<string, string> {
  const gaps = new Map<string, string>();
  // The first stretch has no earlier one to be cut off from, so it is skipped.
  for (const { oldestId } of stretches.slice(1)) {
    // Takes the first shown message at or after the start of the stretch, which relies on the
    // messages being oldest first. If a stretch begins at 50 but 50 is not shown and 52 is, the
    // gap stands before 52 and still carries 50. Ids that are not numeric cannot be compared and
    // are passed over.
    const first = messages.find(({ id }) => isNumericId(id) && compareMessageIds(id, oldestId) >= 0);
    // No gap is drawn above the very first message, or when no message of the stretch is shown.
    if (first && first !== messages[0]) gaps.set(first.id, oldestId);
  }
  return gaps;
}

/**
 * In a saved chat everything counts as read. Elsewhere only own messages with a numeric id can be:
 * with a mark of 120, message 120 is read and 121 is not. A missing mark counts as 0.
 */
const isReadByPeer = ({ id, from }: Message, { saved, peerReadUpToId = 0 }: Chat): boolean =>
  saved === true || (from === 'me' && isNumericId(id) && compareMessageIds(id, String(peerReadUpToId)) <= 0);

/** An own message keeps its row when the service gives it an id. */
const rowKey = ({ id, clientId }: Message): string => (clientId?.startsWith('pending-') ? clientId : id);
