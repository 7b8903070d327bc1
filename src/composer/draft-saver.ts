/**
 * Sends drafts to the service. A text may replace the draft there only while this page hears of every change to it: over
 * the socket, if the service has told the draft since the last break. Otherwise the draft is read first.
 */

import { setChatDraftHttp, setChatDraftOnLeave } from '../core/api/chat-actions-api';
import { getChat } from '../core/api/chats-api';
import { createKeptWishes } from '../core/api/kept-wishes';
import { isSocketConnected } from '../core/connection/socket';
import { waitForSocket } from '../core/connection/wait-for-socket';
import { type Moment, moment } from '../core/moment';
import type { Chat } from '../core/records/chat';

const SAVE_DELAY_MS = 700;
const CONNECTION_WAIT_MS = 2500;

interface DraftKeeper {
  /** The text that the service lacks. Undefined if there is none, or if it is not known yet. */
  unsavedText: (chatId: string) => string | undefined;
  /** Called with a chat that was read. Its draft joins the unsaved text. */
  onRead: (chat: Chat, askedAt: Moment) => void;
  onSend: (chatId: string, text: string) => void;
  onSaved: (chatId: string, text: string) => void;
}

export function createDraftSaver({ unsavedText, onRead, onSend, onSaved }: DraftKeeper) {
  const tell = createKeptWishes();
  /** The drafts that will be sent in a moment. */
  const timers = new Map<string, ReturnType<typeof setTimeout>>();
  /** Chats whose draft the service has told since the last break. */
  const known = new Set<string>();
  let brokenAt = moment();

  const hearsOf = (chatId: string) => isSocketConnected() && known.has(chatId);

  const sendText = async (chatId: string, send: (text: string) => Promise<void>) => {
    const text = unsavedText(chatId);
    if (text === undefined) return;
    onSend(chatId, text);
    try {
      await send(text);
    } catch (error) {
      // Nobody knows whether it has arrived, nor what came after it.
      known.delete(chatId);
      throw error;
    }
    onSaved(chatId, text);
  };

  const send = async (chatId: string) => {
    if (!hearsOf(chatId)) {
      // Only a connection tells what another device saves between the reading and the sending.
      await waitForSocket({ limitMs: CONNECTION_WAIT_MS }).catch(() => null);
      const askedAt = moment();
      const chat = await getChat(chatId);
      if (chat) onRead(chat, askedAt);
    }
    const wasConnected = isSocketConnected();
    // If the connection breaks while the request still waits for it, the draft is read again.
    await sendText(chatId, (text) => setChatDraftHttp(chatId, text, () => !wasConnected || isSocketConnected()));
  };

  const save = (chatId: string) => {
    timers.delete(chatId);
    tell(chatId, { send: () => send(chatId) }).catch(() => {
      // The draft is sent again in the background. It stays marked as unsaved for the next page.
    });
  };

  /**
   * Sends the drafts at once, because a hidden page can end at any moment. It has no time for waiting or reading. On a dead
   * line nothing is replaced, and the text waits for the next page.
   */
  const saveWaiting = () => {
    for (const [chatId, timer] of timers) {
      clearTimeout(timer);
      if (!hearsOf(chatId)) save(chatId);
      else {
        timers.delete(chatId);
        sendText(chatId, (text) => setChatDraftOnLeave(chatId, text)).catch(() => save(chatId));
      }
    }
  };

  return {
    saveSoon(chatId: string): void {
      clearTimeout(timers.get(chatId));
      timers.set(chatId, setTimeout(save, SAVE_DELAY_MS, chatId));
    },
    /** Sends a draft without waiting for further changes. */
    saveNow(chatId: string): void {
      if (!timers.has(chatId)) return;
      clearTimeout(timers.get(chatId));
      save(chatId);
    },
    saveWaiting,
    /** Call this when the service has told its draft. */
    noteKnown(chatId: string, askedAt: Moment): void {
      if (askedAt > brokenAt && isSocketConnected()) known.add(chatId);
    },
    /** Call this when the service has told a draft that this page does not use. */
    forget(chatId: string): void {
      known.delete(chatId);
    },
    /** Call this when the connection has broken, because other devices may write meanwhile. */
    doubt(): void {
      brokenAt = moment();
      known.clear();
    },
    reset(): void {
      for (const timer of timers.values()) clearTimeout(timer);
      timers.clear();
      known.clear();
    },
  };
}
