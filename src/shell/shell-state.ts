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
  /** What the list pane shows. */
  route: ShellRoute;
  /** The chat of the main pane. It stays open behind the other routes of a wide window. */
  activeChatId: string | null;
  /** Where the open chat was opened from, when leaving it leads back there. */
  originRoute: 'feed' | null;
  /** The route was opened from the services menu, and leaving it leads back there. */
  isFromServices: boolean;
  messageNavigation: MessageNavigation | null;
  /** The post whose comments the conversation opens with. */
  initialCommentPostId?: string;
  /** The chat or person of the profile panel. */
  profileChat: Chat | null;
  /** A section is shown in place of the settings menu. */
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

/** What the main screen shows. The functions in `navigation/` change it. */
export const useShellStore = create<ShellState>()(() => START);

export const readShell = useShellStore.getState;
export const patchShell = (patch: Partial<ShellState>): void => useShellStore.setState(patch);

/** The state of a main screen that has just been opened. */
export const resetShell = (patch: Partial<ShellState>): void => useShellStore.setState({ ...START, ...patch });

/** Runs a task now, or as soon as somebody is signed in. */
export function whenSignedIn(task: () => void): void {
  if (readShell().isSignedIn) return task();
  const stop = useShellStore.subscribe(({ isSignedIn }) => {
    if (!isSignedIn) return;
    stop();
    task();
  });
}

/** The chat that is on screen. */
export const shownChatId = ({ route, activeChatId }: ShellState): string | null =>
  route === 'chats' ? activeChatId : null;

let requests = 0;

/** Asks the conversation to bring a message into view. */
export const navigateToMessage = (chatId: string, messageId: string): MessageNavigation => ({
  chatId,
  messageId,
  requestId: (requests += 1),
});
