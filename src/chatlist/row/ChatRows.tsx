import type { ReactNode, RefObject } from 'react';
import type { Chat } from '../../core/records/chat';
import { lastTopLevelMessage } from '../../core/stores/chat-merge';
import type { RowCallbacks } from '../gestures/row-callbacks';
import { ChatListRow, type ChatListRowProps } from './ChatListRow';
import { oncePerRecord } from '../../core/text/once-per-record';
import { OneStop } from '../../ui/layers/OneStop';
import type { SeenRows } from '../gestures/seen-rows';
import styles from './ChatRows.module.css';
import { useRowWindow } from './use-row-window';

interface ChatRowsProps {
  /** The element that scrolls. */
  list: RefObject<HTMLElement | null>;
  rows: readonly Chat[];
  /** Changes when the list shows other chats. The list then scrolls to its top. */
  resetKey: string;
  seen: SeenRows;
  callbacks: RowCallbacks;
  display: ChatListRowProps['display'];
  activeId: string | null;
  openingId: string | null;
  longPressedId: string | null;
  swipedId: string | null;
  swipingId: string | null;
  selectedIds: readonly string[];
  /** Returns the buttons behind a row. It has to be the same function at every render. */
  swipeEntriesOf: ChatListRowProps['swipeEntriesOf'];
}

/** The rows of the list, with a line below the pinned ones. */
export function ChatRows({ list, rows, resetKey, seen, callbacks, display, swipeEntriesOf, ...ids }: ChatRowsProps) {
  const { isDrawn, rowsRef } = useRowWindow(list, rows, resetKey, seen);
  const drawRow = (chat: Chat) => (
    <ChatListRow
      key={chat.id}
      chat={withLastMessageOnly(chat)}
      display={display}
      callbacks={callbacks}
      isActive={chat.id === ids.activeId}
      isOpening={chat.id === ids.openingId}
      isLongPressed={chat.id === ids.longPressedId}
      isSelecting={ids.selectedIds.length > 0}
      isSelected={ids.selectedIds.includes(chat.id)}
      cover={coverOf(chat.id, ids)}
      swipeEntriesOf={swipeEntriesOf}
    />
  );

  const pinnedCount = rows.findLastIndex(({ pinned }) => pinned) + 1;
  // One list, because a row that is pinned or unpinned crosses the line. In another list it would be drawn anew.
  const lines: ReactNode[] = [];
  let missing = 0;
  const leaveGap = (place: number) => {
    // Reserves the space of rows that are not drawn.
    const height = `calc(${missing} * var(--row-height))`;
    if (missing > 0) lines.push(<div key={`before ${place}`} style={{ height }} />);
    missing = 0;
  };
  for (const [place, chat] of rows.entries()) {
    const isAfterPinned = place > 0 && place === pinnedCount;
    if (isAfterPinned || isDrawn(place)) leaveGap(place);
    if (isAfterPinned) lines.push(<hr key="divider" className={styles.divider} />);
    if (isDrawn(place)) lines.push(drawRow(chat));
    else missing += 1;
  }
  leaveGap(rows.length);
  return (
    <OneStop list={list} items="[data-chat-id]">
      <div ref={rowsRef} className={styles.rows} data-focus-frame>
        {lines}
      </div>
    </OneStop>
  );
}

/** A row needs only the last message. Otherwise every drawn row would keep all messages of its chat in memory. */
const withLastMessageOnly = oncePerRecord((chat: Chat): Chat => {
  const last = lastTopLevelMessage(chat.messages);
  return last ? { ...chat, messages: [last] } : chat;
});

function coverOf(chatId: string, { swipedId, swipingId }: Pick<ChatRowsProps, 'swipedId' | 'swipingId'>) {
  if (chatId === swipedId) return 'open';
  return chatId === swipingId ? 'moving' : 'closed';
}
