import { createStore, type StoreApi, useStore } from 'zustand';
import type { Message } from '../../core/records/message';
import { onMessagesRemoved } from '../../core/stores/removal-news';
import type { ContextMenuItem } from '../../ui/menu/context-menu-items';
import type { MenuPoint } from '../../ui/menu/context-menu-position';

interface ReplyTarget {
  message: Message;
  /** The part of the message that the user answers. */
  quote?: string;
  /** Whether the answer was begun on an earlier visit. */
  isKept?: boolean;
}

/** The answers that were begun in each chat. Their texts wait there too. */
const keptReplies = new Map<string, ReplyTarget>();

onMessagesRemoved(({ chatId, messageIds }) => {
  const { message } = keptReplies.get(chatId) ?? {};
  if (message && (messageIds?.includes(message.id) ?? true)) keptReplies.delete(chatId);
});

export interface JumpStatus {
  messageId: string;
  status: 'loading' | 'not-found' | 'unreachable';
}

/** What lies over the open chat. There is never more than one overlay. `ConversationOverlay` renders it. */
export type Overlay =
  | { kind: 'message-menu'; message: Message; x: number; y: number; items: readonly ContextMenuItem[] }
  | { kind: 'header-menu'; point: MenuPoint }
  | { kind: 'question'; question: MessageQuestion }
  /** All emoji, as reactions to a message. */
  | { kind: 'reactions'; messageId: string }
  /** The statuses that a group has for its messages. */
  | { kind: 'statuses'; messageId: string }
  | { kind: 'seen-by'; messageId: string }
  /** Who has read a message, and who has reacted. */
  | { kind: 'audience'; messageId: string }
  /** The form that saves a message as a note. */
  | { kind: 'note'; text: string; senderName: string }
  | { kind: 'important' }
  | { kind: 'scheduled' }
  /** The calendar that limits the chat to some days. */
  | { kind: 'dates' }
  | { kind: 'settings' };

/** A question to the user before an action on messages. */
export type MessageQuestion =
  | { about: 'pin' | 'unpin' | 'important'; messageId: string }
  | { about: 'deletion'; message: Message }
  | { about: 'selection'; messages: readonly Message[] };

/** The messages that an overlay was opened for. */
export function messageIdsOf(overlay: Overlay | null): string[] {
  const about = overlay?.kind === 'question' ? overlay.question : overlay;
  if (!about) return [];
  if ('messages' in about) return about.messages.map(({ id }) => id);
  if ('message' in about) return [about.message.id];
  return 'messageId' in about ? [about.messageId] : [];
}

const QUESTION_DELAY_MS = 80;

/** What the user is doing in the open chat. Every opened chat gets a new state. */
interface ConversationState {
  replyTo: ReplyTarget | null;
  editingMsg: Message | null;
  /** Null when the user is not selecting messages. */
  selectedIds: ReadonlySet<string> | null;
  /** The state of a jump to a message, once the jump takes long or has failed. */
  jumpStatus: JumpStatus | null;
  overlay: Overlay | null;
  isSearchOpen: boolean;
  /** Kept when the user closes the search by its button in the header. */
  searchQuery: string;
  /** Grows when the newest messages have to be loaded again. */
  reloads: number;
}

export type ConversationStore = StoreApi<ConversationState>;

export function createConversationState(chatId: string): ConversationStore {
  const kept = keptReplies.get(chatId);
  const state: ConversationStore = createStore(() => ({
    replyTo: kept ? { ...kept, isKept: true } : null,
    editingMsg: null,
    selectedIds: null,
    jumpStatus: null,
    overlay: null,
    isSearchOpen: false,
    searchQuery: '',
    reloads: 0,
  }));
  state.subscribe(({ replyTo }) => {
    // Comments open anew at each visit, so answers to them do not wait.
    if (replyTo && !replyTo.message.parentMessageId) keptReplies.set(chatId, replyTo);
    else keptReplies.delete(chatId);
  });
  return state;
}

export const startReply = (state: ConversationStore, message: Message, quote?: string): void =>
  state.setState({ replyTo: { message, quote }, editingMsg: null });

/** A begun answer returns with its text when the edit ends. */
export const startEdit = (state: ConversationStore, message: Message): void => state.setState({ editingMsg: message });

export const openOverlay = (state: ConversationStore, overlay: Overlay): void => state.setState({ overlay });

/** Asks a question about messages, shortly after the menu has closed. */
export function askAbout(state: ConversationStore, question: MessageQuestion): void {
  setTimeout(() => openOverlay(state, { kind: 'question', question }), QUESTION_DELAY_MS);
}

/** Closes this overlay only. A menu item may already have opened a dialog in its place. */
export const closeOverlay = (state: ConversationStore, overlay: Overlay): void =>
  state.setState((current) => (current.overlay === overlay ? { overlay: null } : current));

export const toggleOverlay = (state: ConversationStore, overlay: Overlay): void =>
  state.setState((current) => ({ overlay: current.overlay?.kind === overlay.kind ? null : overlay }));

export const toggleSearch = (state: ConversationStore): void =>
  state.setState(({ isSearchOpen }) => ({ isSearchOpen: !isSearchOpen }));

export const closeSearch = (state: ConversationStore): void => state.setState({ isSearchOpen: false, searchQuery: '' });

export const reloadHistory = (state: ConversationStore): void =>
  state.setState(({ reloads }) => ({ reloads: reloads + 1 }));

/** Selects a message or removes it from the selection. The first message starts the selection. */
export function toggleSelected(state: ConversationStore, messageId: string): void {
  const ids = new Set(state.getState().selectedIds);
  if (!ids.delete(messageId)) ids.add(messageId);
  state.setState({ selectedIds: ids });
}

export const endSelection = (state: ConversationStore): void => state.setState({ selectedIds: null });

export const useConversationState = <T>(state: ConversationStore, select: (state: ConversationState) => T): T =>
  useStore(state, select);
