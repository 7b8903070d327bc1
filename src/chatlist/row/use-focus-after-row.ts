/*
 * Remembers which chat's row last had the focus and compares the list before and after a change.
 * If that chat has left and the focus is lost, the row now in its place gets it.
 */
import { type FocusEvent, type RefObject, useEffect, useRef } from 'react';
import type { Chat } from '../../core/records/chat';
import { isFocusLost } from '../../ui/focus/lost-focus';

/** When the focused chat leaves the list, the next one gets the focus. Returns the list's handler for `onFocus`. */
export function useFocusAfterRow(list: RefObject<HTMLElement | null>, rows: readonly Chat[]) {
  const focusedId = useRef<string>(undefined);
  const before = useRef(rows);

  useEffect(() => {
    const place = before.current.findIndex(({ id }) => id === focusedId.current);
    // Set before the early returns, so that the next change is compared with this list and not
    // with an older one.
    before.current = rows;
    if (place < 0 || !isFocusLost() || rows.some(({ id }) => id === focusedId.current)) return;
    // The rows below have moved up, so the old index now holds the next chat. If the last row has
    // left, the new last one is taken.
    const next = rows[place] ?? rows.at(-1);
    if (!next) return;
    const row = list.current?.querySelector<HTMLElement>(`[data-chat-id="${CSS.escape(next.id)}"]`);
    row?.focus({ preventScroll: true });
  }, [list, rows]);

  return ({ target }: FocusEvent) => {
    // Focus on something outside a row clears the id, and a later change then moves no focus.
    focusedId.current = target.closest<HTMLElement>('[data-chat-id]')?.dataset.chatId;
  };
}
