import { createStore, type StoreApi, useStore } from 'zustand';
import type { Message } from '../../core/records/message';
import type { ContextMenuItem } from '../../ui/menu/context-menu-items';
import type { MenuPoint } from '../../ui/menu/context-menu-position';

export interface ReplyTarget {
  message: Message;
  /** The part of it that is answered. */
  quote?: string;
}

export interface JumpStatus {
  messageId: string;
  status: 'loading' | 'not-found' | 'unreachable';
}

/** What lies over the open chat; there is never more than one such thing. `ConversationOverlay` draws it. */
export type Overlay =
  | { kind: 'message-menu'; message: Message; x: number; y: number; items: readonly ContextMenuItem[] }
  | { kind: 'header-menu'; point: MenuPoint }
  | { kind: 'question'; question: MessageQuestion }
  /** All reactions for a message. */
  | { kind: 'reactions'; messageId: string }
  /** The statuses that a group has for its messages. */
  | { kind: 'statuses'; messageId: string }
  | { kind: 'seen-by'; messageId: string }
  /** Who has read a message and reacted to it. */
  | { kind: 'audience'; messageId: string }
  /** A message that is being kept as a note. */
  | { kind: 'note'; text: string; senderName: string }
  | { kind: 'important' }
  | { kind: 'scheduled' }
  /** The calendar that narrows the chat to some days. */
  | { kind: 'dates' }
  | { kind: 'settings' };

/** What is asked before something happens to messages. */
export type MessageQuestion =
  | { about: 'pin' | 'unpin' | 'important'; messageId: string }
  | { about: 'deletion'; message: Message }
  | { about: 'selection'; messages: readonly Message[] };

const QUESTION_DELAY_MS = 80;

/** What the user does in the open chat. Every chat opens with a state of its own. */
export interface ConversationState {
  replyTo: ReplyTarget | null;
  editingMsg: Message | null;
  /** Null while nobody selects messages. */
  selectedIds: ReadonlySet<string> | null;
  /** The message that is being brought to the screen, once that takes a moment. */
  jumpStatus: JumpStatus | null;
  overlay: Overlay | null;
  isSearchOpen: boolean;
  /** Outlives the closing of the search by its button in the header. */
  searchQuery: string;
  /** Grows when the newest messages shall be read again. */
  reloads: number;
}

export type ConversationStore = StoreApi<ConversationState>;

export const createConversationState = (): ConversationStore =>
  createStore(() => ({
    replyTo: null,
    editingMsg: null,
    selectedIds: null,
    jumpStatus: null,
    overlay: null,
    isSearchOpen: false,
    searchQuery: '',
    reloads: 0,
  }));

export const startReply = (state: ConversationStore, message: Message, quote?: string): void =>
  state.setState({ replyTo: { message, quote }, editingMsg: null });

export const startEdit = (state: ConversationStore, message: Message): void =>
  state.setState({ editingMsg: message, replyTo: null });

export const openOverlay = (state: ConversationStore, overlay: Overlay): void => state.setState({ overlay });

/** Asks about messages, a moment after the menu that led there has closed. */
export function askAbout(state: ConversationStore, question: MessageQuestion): void {
  setTimeout(() => openOverlay(state, { kind: 'question', question }), QUESTION_DELAY_MS);
}

/** What has taken its place in the meantime stays: a menu closes after its item has opened a dialog. */
export const closeOverlay = (state: ConversationStore, overlay: Overlay): void =>
  state.setState((current) => (current.overlay === overlay ? { overlay: null } : current));

export const toggleOverlay = (state: ConversationStore, overlay: Overlay): void =>
  state.setState((current) => ({ overlay: current.overlay?.kind === overlay.kind ? null : overlay }));

export const toggleSearch = (state: ConversationStore): void =>
  state.setState(({ isSearchOpen }) => ({ isSearchOpen: !isSearchOpen }));

export const closeSearch = (state: ConversationStore): void => state.setState({ isSearchOpen: false, searchQuery: '' });

export const reloadHistory = (state: ConversationStore): void =>
  state.setState(({ reloads }) => ({ reloads: reloads + 1 }));

/** Adds a message to the selection or takes it out; the first one starts the selecting, the last one ends it. */
export function toggleSelected(state: ConversationStore, messageId: string): void {
  const ids = new Set(state.getState().selectedIds);
  if (!ids.delete(messageId)) ids.add(messageId);
  state.setState({ selectedIds: ids.size > 0 ? ids : null });
}

export const endSelection = (state: ConversationStore): void => state.setState({ selectedIds: null });

export const useConversationState = <T>(state: ConversationStore, select: (state: ConversationState) => T): T =>
  useStore(state, select);
