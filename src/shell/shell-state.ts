import { create } from 'zustand';
import type { MessageNavigation } from '../conversation/scroll/jump-to-message';
import type { NotesOpenTarget } from '../notes/notes-target';
import type { Chat } from '../core/records/chat';

export type ShellRoute =
  | 'chats'
  | 'archive'
  | 'contacts'
  | 'feed'
  | 'notes'
  | 'calendar'
  | 'notifications'
  | 'settings';

export interface ShellState {
  isSignedIn: boolean;
  /** The screen in the list pane. */
  route: ShellRoute;
  /** The chat in the main pane. In a wide window, it stays open while the list pane shows another screen. */
  activeChatId: string | null;
  /** The screen that opens again when the user leaves the chat. */
  originRoute: 'feed' | null;
  /** Whether the screen was opened from the services menu. Leaving the screen then returns to the menu. */
  isFromServices: boolean;
  messageNavigation: MessageNavigation | null;
  /** The conversation opens with the comments of this post. */
  initialCommentPostId?: string;
  /** The chat or person in the profile panel. */
  profileChat: Chat | null;
  /** Whether a section is shown instead of the settings menu. */
  isSettingsDetailOpen: boolean;
  notesTarget: NotesOpenTarget | null;
  /** The service's own accounts. */
  systemChats: readonly Chat[];
  isServicesOpen: boolean;
  isAvailabilityOpen: boolean;
}

const START: ShellState = {
  isSignedIn: false,
  route: 'chats',
  activeChatId: null,
  originRoute: null,
  isFromServices: false,
  messageNavigation: null,
  initialCommentPostId: undefined,
  profileChat: null,
  isSettingsDetailOpen: false,
  notesTarget: null,
  systemChats: [],
  isServicesOpen: false,
  isAvailabilityOpen: false,
};

/** The state of the main screen. Only the functions in `navigation/` change it. */
export const useShellStore = create<ShellState>()(() => START);

export const readShell = useShellStore.getState;
export const patchShell = (patch: Partial<ShellState>): void => useShellStore.setState(patch);

/** Sets the initial state of the main screen. */
export const resetShell = (patch: Partial<ShellState>): void => useShellStore.setState({ ...START, ...patch });

/** Runs a task now, or as soon as a user is signed in. */
export function whenSignedIn(task: () => void): void {
  if (readShell().isSignedIn) return task();
  const stop = useShellStore.subscribe(({ isSignedIn }) => {
    if (!isSignedIn) return;
    stop();
    task();
  });
}

/** The chat on screen, or null. */
export const shownChatId = ({ route, activeChatId }: ShellState): string | null =>
  route === 'chats' ? activeChatId : null;

let requests = 0;

/** Tells the conversation to scroll to a message. */
export const navigateToMessage = (chatId: string, messageId: string): MessageNavigation => ({
  chatId,
  messageId,
  requestId: (requests += 1),
});
