import { create } from 'zustand';
import type { Attachment } from '../../core/records/message';
import { onSignOut } from '../../core/session';

/** What is known of the message that the media belong to. */
export interface LightboxContext {
  messageId?: string;
  /** The chat of a message that may not be loaded. */
  chatId?: string;
  /** "Вы" for the user's own messages. */
  senderName?: string;
  senderAvatar?: string;
  createdAt?: string;
  caption?: string;
}

/** What the viewer shows at one time. Its own details go before those of the context. */
export type LightboxItem = Attachment & Omit<LightboxContext, 'senderAvatar'>;

interface LightboxState {
  items: readonly LightboxItem[];
  urls: readonly string[];
  idx: number;
  /** The address of the shown item; the viewer is open while there is one. */
  url: string | null;
  context: LightboxContext | null;

  /** Opens the viewer, or gives an open one other items. Those without an address are left out. */
  openMedia: (items: readonly LightboxItem[], index?: number, context?: LightboxContext) => void;
  close: () => void;
  prev: () => void;
  next: () => void;
}

const CLOSED = { items: [], urls: [], idx: 0, url: null, context: null };

/** The media viewer of the page: any part of the app opens it. */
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
