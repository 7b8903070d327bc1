import { memo, useId } from 'react';
import type { Chat } from '../../core/records/chat';
import { ChatBadges } from '../../chats/ChatBadges';
import { chatListTimeLabel, formatTimeDisplay } from '../../core/text/times';
import { toText } from '../../core/text/values';
import { Avatar } from '../../ui/look/Avatar';
import { Checkbox } from '../../ui/controls/Checkbox';
import { cn } from '../../ui/cn';
import { Counter } from '../../ui/controls/Counter';
import { ErrorBoundary } from '../../ui/layers/ErrorBoundary';
import { PlainAvatar } from '../../ui/look/PlainAvatar';
import { TCIcon } from '../../ui/look/TCIcon';
import styles from './ChatListRow.module.css';
import type { ChatEntry } from './chat-menu';
import { ChatRowPreview } from './ChatRowPreview';
import { SwipeActions } from './SwipeActions';
import { formatNewCount, isUnread } from './preview';
import type { RowCallbacks } from '../gestures/row-callbacks';
import type { RowDisplay } from './use-row-display';

/**
 * The row is memoised with a shallow comparison. Objects and functions passed here must keep their
 * identity between renders, or the row is drawn again although nothing in it changed.
 */
export interface ChatListRowProps {
  chat: Chat;
  /**
   * Passed whole to the preview text; the row itself reads only the twelve-hour setting for the
   * time.
   */
  display: RowDisplay;
  /**
   * The handlers that start a gesture receive the chat as an argument, so one object can serve
   * many rows without a closure for each.
   */
  callbacks: RowCallbacks;
  /** Whether the main pane shows this chat. */
  isActive: boolean;
  /** Whether the main pane is about to show this chat. */
  isOpening: boolean;
  isLongPressed: boolean;
  /**
   * While this is on, the row drops the highlight and `aria-current` of the active chat, so that
   * they are not mistaken for a selection. It also swaps the avatar for a checkbox.
   */
  isSelecting: boolean;
  /**
   * The label and the highlight of the row follow this value on its own; the checkbox shows it
   * only while `isSelecting` is on.
   */
  isSelected: boolean;
  /** Whether the buttons behind the row are hidden, moving with a finger, or open. */
  cover: 'closed' | 'moving' | 'open';
  /**
   * Called only when the buttons are moving or open, so a closed row does not build its entries.
   */
  swipeEntriesOf: (chat: Chat) => readonly ChatEntry[];
}

/** One chat of the list. When its content cannot be drawn, the row still opens the chat and its menu. */
export const ChatListRow = memo(function ChatListRow({ chat, display, callbacks, ...state }: ChatListRowProps) {
  // The remaining props stay in `state`, since they concern only this outer layer and most are
  // read just once below.
  const { isActive, isSelecting, isSelected, cover } = state;
  const id = useId();
  return (
    // oxlint-disable-next-line jsx-a11y/no-noninteractive-element-interactions -- a row is pressed as a whole
    <div
      role="group"
      aria-roledescription="чат"
      aria-label={isSelected ? `Выбран: ${chat.name}` : chat.name}
      aria-describedby={`${id}news ${id}signs`}
      aria-current={isActive && !isSelecting ? 'true' : undefined}
      // oxlint-disable-next-line jsx-a11y/no-noninteractive-tabindex
      tabIndex={0}
      data-chat-id={chat.id}
      className={cn(
        styles.row,
        isActive && !isSelecting && styles.selected,
        state.isOpening && styles.opening,
        isUnread(chat) && styles.unread,
        chat.pinned && styles.pinned,
        chat.muted && styles.muted,
        isSelected && styles.selectActive,
        state.isLongPressed && styles.longPressed,
        cover !== 'closed' && styles.uncovered,
      )}
      onPointerEnter={() => callbacks.onHover(chat)}
      onPointerDown={(event) => callbacks.handleChatRowPointerDown(chat, event)}
      onPointerMove={callbacks.handleChatRowPointerMove}
      onPointerUp={callbacks.handleChatRowPointerEnd}
      onPointerCancel={callbacks.handleChatRowPointerEnd}
      onClick={(event) => callbacks.handleChatRowClick(chat, event)}
      onContextMenu={(event) => callbacks.handleChatRowContextMenu(chat, event)}
      onKeyDown={(event) => callbacks.handleChatRowKeyDown(chat, event)}
      onDragStart={(event) => event.preventDefault()}
    >
      {cover !== 'closed' && (
        <SwipeActions
          entries={state.swipeEntriesOf(chat)}
          isOpen={cover === 'open'}
          onClose={callbacks.closeSwipedRow}
        />
      )}
      <div
        className={styles.content}
        onTouchStart={(event) => callbacks.onTouchStart(chat, event)}
        onTouchEnd={callbacks.onTouchEnd}
        onTouchCancel={callbacks.onTouchEnd}
      >
        <ErrorBoundary subject={chat} standIn={<PlainContent name={chat.name} />}>
          <RowContent
            id={id}
            chat={chat}
            display={display}
            callbacks={callbacks}
            pick={isSelecting ? isSelected : undefined}
          />
        </ErrorBoundary>
      </div>
    </div>
  );
});

/**
 * Leaves out the active, opening, long-press and swipe props on purpose: passing one of them would
 * redraw the content whenever it changes.
 */
interface RowContentProps extends Pick<ChatListRowProps, 'chat' | 'display' | 'callbacks'> {
  /** The start of the ids for the parts that describe the row. */
  id: string;
  /** Whether the chat is selected; undefined while the user is not selecting. */
  pick?: boolean;
}

/** Stays as it is when the chat opens. */
const RowContent = memo(function RowContent({ id, chat, display, callbacks, pick }: RowContentProps) {
  // One prop carries two facts: undefined means no selection is going on, false an unchecked box
  // and true a checked one. The test must compare with undefined, because a plain truth test would
  // treat an unchecked row as not selecting.
  const isSelecting = pick !== undefined;
  // During selection the mute sign and the unread badge are hidden too. The checkbox is taken out
  // of the tab order, which leaves the row as the one keyboard stop. `chat.time` only decides
  // whether a time appears; the text comes from `lastMessageAt`.
  return (
    <>
      {isSelecting ? (
        <span className={styles.pick}>
          <Checkbox checked={pick} tabIndex={-1} aria-label="Выбран" />
        </span>
      ) : (
        <AvatarButton chat={chat} callbacks={callbacks} />
      )}
      <div className={styles.text}>
        <div className={styles.line}>
          <span className={styles.name}>{chat.name}</span>
          <span id={`${id}signs`} className={styles.signs}>
            <ChatBadges chat={chat} />
            {chat.pinned && <TCIcon name="pin" size={16} label="Закреплён" className={styles.flag} />}
            {chat.kind === 'secret' && <TCIcon name="lock" size={12} label="Секретный чат" className={styles.flag} />}
            <span className={styles.end}>
              {chat.muted && !isSelecting && <TCIcon name="mute" size={12} label="Без звука" />}
              {chat.time && (
                <span>{formatTimeDisplay(chatListTimeLabel(chat.lastMessageAt), display.isTwelveHour)}</span>
              )}
            </span>
          </span>
        </div>
        <div id={`${id}news`} className={styles.line}>
          <ChatRowPreview chat={chat} display={display} />
          {isUnread(chat) && !isSelecting && <UnreadBadge chat={chat} />}
        </div>
      </div>
    </>
  );
});

/** Stands in for content that failed. The name may be what could not be drawn. */
const PlainContent = ({ name }: { name: unknown }) => (
  <>
    <PlainAvatar initials="?" size={46} />
    <div className={styles.text}>
      <div className={styles.line}>
        <span className={styles.name}>{toText(name) || 'Чат'}</span>
      </div>
      <div className={styles.line}>
        <span className={styles.preview}>Не удалось показать</span>
      </div>
    </div>
  </>
);

/**
 * The button covers the avatar instead of containing it. Otherwise screen readers would read the avatar's letters as
 * its name.
 */
function AvatarButton({ chat, callbacks }: Pick<ChatListRowProps, 'chat' | 'callbacks'>) {
  // The button lies inside the row, so its events bubble to the row's handlers unless something
  // stops them. Touch starts are stopped here, which keeps a touch on the avatar from reaching
  // `onTouchStart` of the content around it.
  return (
    <span className={styles.avatar}>
      <Avatar chat={chat} size={46} />
      <button
        type="button"
        aria-label="Скрытый предпросмотр чата"
        className={styles.press}
        onPointerDown={(event) => callbacks.handleAvatarPointerDown(chat, event)}
        onPointerMove={callbacks.handleAvatarPointerMove}
        onPointerUp={callbacks.handleAvatarPointerEnd}
        onPointerCancel={callbacks.handleAvatarPointerEnd}
        onTouchStart={(event) => event.stopPropagation()}
        onClick={(event) => callbacks.handleAvatarClick(chat, event)}
        onKeyDown={(event) => callbacks.handleAvatarKeyDown(chat, event)}
        onKeyUp={callbacks.handleAvatarKeyUp}
        onContextMenu={(event) => {
          // Keeps the browser from showing its own menu over the avatar, for example on a long
          // press.
          event.preventDefault();
          // Keeps the row's context menu handler from running for the same press.
          event.stopPropagation();
        }}
      />
    </span>
  );
}

/**
 * The count can be 0 for a chat that still counts as unread. A count of 3 is announced through
 * `formatNewCount(3)`, a count of 0 with the plain word for unread. The image role makes screen
 * readers use this label and not the bare number inside.
 */
function UnreadBadge({ chat: { unread, muted } }: Pick<ChatListRowProps, 'chat'>) {
  return (
    <span
      role="img"
      aria-label={unread > 0 ? formatNewCount(unread) : 'Непрочитано'}
      className={cn(styles.count, muted && styles.countMuted)}
    >
      <Counter count={unread} muted={muted} />
    </span>
  );
}
