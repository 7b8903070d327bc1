import { create } from 'zustand';
import type { Attachment } from '../../core/records/message';
import { onSignOut } from '../../core/session';
import { findMessage } from '../../core/stores/chat-store';
import { onMessagesRemoved } from '../../core/stores/removal-news';

/** Data about the message of the media. */
export interface LightboxContext {
  messageId?: string;
  /** The chat of the message. Needed because the message may not be loaded. */
  chatId?: string;
  /** "Вы" for the user's own messages. */
  senderName?: string;
  senderAvatar?: string;
  createdAt?: string;
  caption?: string;
}

/** One item in the viewer. Its own fields count more than those of the context. */
export type LightboxItem = Attachment & Omit<LightboxContext, 'senderAvatar'>;

interface LightboxState {
  items: readonly LightboxItem[];
  urls: readonly string[];
  idx: number;
  /** The address of the shown item. The viewer is open while this is not null. */
  url: string | null;
  context: LightboxContext | null;

  /** Opens the viewer or replaces its items. Items without an address are left out. */
  openMedia: (items: readonly LightboxItem[], index?: number, context?: LightboxContext) => void;
  close: () => void;
  prev: () => void;
  next: () => void;
}

const CLOSED = { items: [], urls: [], idx: 0, url: null, context: null };

/** The page's only media viewer. Any part of the app can open it. */
export const useLightboxStore = create<LightboxState>()((set) => {
  const move = (step: number) =>
    set(({ urls, idx }) => {
      if (urls.length < 2) return {};
      const next = (idx + step + urls.length) % urls.length;
      return { idx: next, url: urls[next] };
    });
  return {
    ...CLOSED,
    openMedia: (given, index = 0, context) => {
      const items = given.filter(({ url }) => url);
      if (items.length === 0) return;
      const urls = items.map(({ url = '' }) => url);
      const idx = Math.max(0, Math.min(items.length - 1, index));
      set({ items, urls, idx, url: urls[idx], context: context ?? null });
    },
    close: () => set(CLOSED),
    prev: () => move(-1),
    next: () => move(1),
  };
});

onSignOut(() => useLightboxStore.getState().close());

/** The media of a deleted message disappear. If another item is left, it is shown instead. */
onMessagesRemoved(({ chatId, messageIds }) => {
  const { items, idx, context, openMedia, close } = useLightboxStore.getState();
  const isGone = ({ messageId = context?.messageId, chatId: ownChatId }: LightboxItem) =>
    messageId !== undefined &&
    (messageIds?.includes(messageId) ?? (ownChatId === chatId || findMessage(chatId, messageId) !== undefined));
  const left = items.filter((item) => !isGone(item));
  if (left.length === items.length) return;
  const shown = left.findIndex((item) => item === items[idx]);
  if (left.length === 0) close();
  else openMedia(left, shown === -1 ? idx : shown, context ?? undefined);
});
