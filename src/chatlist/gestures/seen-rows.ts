import type { MouseEvent } from 'react';
import type { Chat } from '../../core/records/chat';
import { isSimulated } from '../../core/user-acts';

/** Nobody has seen a change that is younger than this. */
const UNSEEN_MS = 300;

interface Order {
  rows: readonly Chat[];
  /** How many rows the list has scrolled with the change, to stay in place. */
  shift: number;
  until: number;
}

export type SeenRows = ReturnType<typeof createSeenRows>;

/** Rows move when somebody writes. Whoever presses a row right then means the chat that stood there before. */
export function createSeenRows() {
  let past: Order[] = [];
  let rows: readonly Chat[] = [];
  return {
    follow(next: readonly Chat[], shift: number): void {
      const now = performance.now();
      past = [...past.filter(({ until }) => now - until < UNSEEN_MS), { rows, shift, until: now }];
      rows = next;
    },
    /** The user has asked for another list, or has moved the rows. */
    forget(): void {
      past = [];
    },
    /** The chat that a press on a row is meant for. */
    meantBy(chat: Chat, { timeStamp, type, button, nativeEvent }: MouseEvent): Chat {
      // Screen readers press a row, and no place. When they or the menu key ask for a menu, no button is pressed.
      if (isSimulated(nativeEvent as PointerEvent) && (type !== 'contextmenu' || button < 0)) return chat;
      const unseen = past.filter(({ until }) => timeStamp - until < UNSEEN_MS);
      const shift = unseen.reduce((sum, order) => sum + order.shift, 0);
      const seen = unseen[0]?.rows[rows.findIndex(({ id }) => id === chat.id) - shift] ?? chat;
      // Its record may have changed since. A chat that is gone does not open, and neither does its neighbour.
      return rows.find(({ id }) => id === seen.id) ?? seen;
    },
  };
}
