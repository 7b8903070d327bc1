/*
 * Draws a panel over the conversation with messages supplied by the caller. Data, reloading and
 * removal come in through the list prop; the other props set the texts, the icons and the time
 * that counts. SidePanel takes care of closing, focus and notices, Entry draws one message with
 * its remove button, and DayBetween puts a heading where the day changes. Nothing is sorted here:
 * the messages appear in the order of the list, and the headings rely on that order following
 * timeOf.
 */
import { Fragment, type ReactNode, useEffect, useRef } from 'react';
import type { AppEventName } from '../../core/events';
import type { Message } from '../../core/records/message';
import { useChat } from '../../core/stores/chat-store';
import { localFormat, momentFormat } from '../../core/stores/date-formats';
import { nextMidnight } from '../../core/text/times';
import { Bubble } from '../../message/bubble/Bubble';
import { isOutgoingMessage } from '../../message/can-edit-message';
import { cn } from '../../ui/cn';
import { IconBtn } from '../../ui/controls/IconBtn';
import { Notice, QueryNotice } from '../../ui/controls/Notice';
import { named } from '../../ui/controls/named';
import { RefusalNote } from '../../ui/RefusalNote';
import { useNow } from '../../ui/hooks/use-now';
import { useCover } from '../../ui/layers/covers';
import { useDismissKeys } from '../../ui/layers/use-dismiss-keys';
import { useFocusInside } from '../../ui/layers/use-focus-inside';
import { useWaysOut } from '../../ui/layers/use-ways-out';
import { type IconName, TCIcon } from '../../ui/look/TCIcon';
import type { SideMessages } from './use-side-messages';
import styles from './SidePanel.module.css';

interface SidePanelProps {
  chatId: string;
  title: string;
  icon: IconName;
  list: SideMessages;
  /** The texts for an empty list and for a failed request. */
  emptyText: string;
  failure: string;
  /** The time shown at a message. The list is divided into days by it. */
  timeOf: (message: Message) => string | null | undefined;
  removal: { title: string; icon: IconName };
  /** Shows the end of the list first, where the newest messages are. */
  opensAtEnd?: boolean;
  /** Called when the user presses a message. */
  onPick?: (message: Message) => void;
  onClose: () => void;
}

/** A profile opens above the panel, but these open below it. */
const INTO_CHAT: readonly AppEventName[] = ['chat-open-message', 'chat-open-user', 'chat-search-hashtag'];

/** A panel over the conversation with some messages of the chat, apart from its history. */
export function SidePanel({ chatId, title, list, opensAtEnd = false, onClose, ...props }: SidePanelProps) {
  const panel = useRef<HTMLElement>(null);
  const body = useRef<HTMLDivElement>(null);
  useDismissKeys(onClose);
  useCover(null, onClose, { isWhole: true });
  useWaysOut(onClose, INTO_CHAT);
  useFocusInside(panel);
  // The offset belongs to a moment, not to the place alone, as it can change with daylight saving
  // time. For UTC+3 it is -180.
  const zone = useNow(nextMidnight).getTimezoneOffset();
  const { query, refusal } = list;
  const messages = query.data;
  // This is 0 during the first load as well. Only messages itself tells a list that is not there
  // yet from an empty one.
  const count = messages?.length ?? 0;
  // Runs after rendering, when the new rows already count towards the scroll height. The fetching
  // state is among the dependencies so that a reload which brings the same number of messages also
  // ends at the bottom.
  useEffect(() => {
    if (opensAtEnd && count > 0) body.current?.scrollTo({ top: body.current.scrollHeight });
  }, [opensAtEnd, count, query.isFetching]);

  // An error after an earlier success leaves the old messages in place, under a notice with a
  // retry. Without data QueryNotice covers loading and failure. The text for an empty list is held
  // back during an error, so the two notices do not contradict each other.
  return (
    <div className={styles.layer}>
      <section ref={panel} tabIndex={-1} aria-label={title} className={styles.panel}>
        <header className={styles.head}>
          <IconBtn icon="back" title="Назад" size={22} className={styles.back} onClick={onClose} />
          <div className={styles.title}>
            <h2>{title}</h2>
            {messages && <span>{count > 0 ? `${count} сообщ.` : 'нет сообщений'}</span>}
          </div>
          <IconBtn
            icon="refresh"
            title="Обновить"
            disabled={query.isFetching}
            className={cn(query.isFetching && styles.turning)}
            onClick={list.reload}
          />
        </header>
        <div ref={body} className={styles.body}>
          <RefusalNote refusal={refusal === null ? null : { message: refusal }} />
          {messages && query.error && (
            <Notice state="failed" title={props.failure} error={query.error} onRetry={list.reload} />
          )}
          {!messages && <QueryNotice icon={props.icon} query={query} failure={props.failure} />}
          {messages && count === 0 && !query.error && (
            <Notice state="empty" icon={props.icon} title={props.emptyText} />
          )}
          {messages?.map((message, index) => (
            <Fragment key={message.id}>
              <DayBetween before={messages[index - 1]} message={message} timeOf={props.timeOf} />
              <Entry {...props} chatId={chatId} message={message} list={list} zone={zone} />
            </Fragment>
          ))}
        </div>
      </section>
    </div>
  );
}

type EntryProps = Pick<SidePanelProps, 'chatId' | 'icon' | 'list' | 'timeOf' | 'removal' | 'onPick'> & {
  message: Message;
  /** The minutes from local time to UTC. */
  zone: number;
};

function Entry({ chatId, icon, message, list, timeOf, removal, onPick, zone }: EntryProps) {
  const chat = useChat(chatId);
  const isOutgoing = isOutgoingMessage(message, chat);
  // While the removal runs, the button is disabled and shows a turning icon, so a second press
  // cannot start it again.
  const isRemoving = list.removingIds.includes(message.id);
  // Without a time the message has no stamp.
  const time = timeOf(message);
  return (
    <div className={cn(styles.entry, isOutgoing && styles.out)}>
      <button
        type="button"
        {...named(removal.title)}
        disabled={isRemoving}
        className={cn(styles.remove, isRemoving && styles.turning)}
        onClick={() => void list.remove(message)}
      >
        <TCIcon name={isRemoving ? 'refresh' : removal.icon} size={16} />
      </button>
      <div className={styles.message}>
        <Pressable onPress={onPick && (() => onPick(message))}>
          <Bubble msg={message} chatId={chatId} outgoing={isOutgoing} commentsEnabled={false} zone={zone} />
        </Pressable>
        {time && (
          <div className={styles.stamp}>
            <TCIcon name={icon} size={10} style={icon === 'star' ? SOLID : undefined} />
            {formatMoment(time)}
          </div>
        )}
      </div>
    </div>
  );
}

/**
 * Only the star gets this style. The object is created once, so each render passes the same one.
 */
const SOLID = { fill: 'currentColor' };

/** A press on a button or picture inside the message does not count as a press on the message. */
function Pressable({ onPress, children }: { onPress?: () => void; children: ReactNode }) {
  // Without a handler there is no wrapper either, so the rows of a panel without onPick do not
  // react to presses.
  if (!onPress) return children;
  return (
    // oxlint-disable-next-line jsx-a11y/no-static-element-interactions -- the message inside takes the focus
    <div
      className={styles.pressable}
      onClick={onPress}
      onKeyDown={({ key, target, currentTarget }) => {
        // Key presses bubble up from everything inside. Enter counts only if the message itself,
        // the first child of the wrapper, has the focus; on a control within the message it keeps
        // its own effect.
        if (key === 'Enter' && target === currentTarget.firstElementChild) onPress();
      }}
    >
      {children}
    </div>
  );
}

function DayBetween({
  before,
  message,
  timeOf,
}: Pick<SidePanelProps, 'timeOf'> & { before?: Message; message: Message }) {
  const day = formatDay(timeOf(message));
  // Messages from 3, 3 and 4 May get a heading above the first and the third. A message without a
  // readable time gets none. Its empty day also differs from the next one, so a dated message
  // after it has a heading again, even if the day is the same.
  if (!day || (before && formatDay(timeOf(before)) === day)) return null;
  return <div className={styles.day}>{day}</div>;
}

const DAY = localFormat({ day: '2-digit', month: 'long' });
const MOMENT = momentFormat({
  day: '2-digit',
  month: 'short',
  hour: '2-digit',
  minute: '2-digit',
});

/**
 * Returns an empty string for a missing, empty or unreadable time, which DayBetween takes as
 * having no day. The result is compared as text, so two times belong together when they are
 * written as the same day.
 */
function formatDay(time: string | null | undefined): string {
  const date = time ? Date.parse(time) : Number.NaN;
  return Number.isNaN(date) ? '' : DAY.format(date);
}

function formatMoment(time: string): string {
  const date = Date.parse(time);
  // An unreadable time is shown as it came. Entry calls this only with a text that is not empty,
  // so the stamp is never blank.
  return Number.isNaN(date) ? time : MOMENT.format(date);
}
