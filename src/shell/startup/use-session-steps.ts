/*
 * Runs the list loader and the two sync hooks for a session, and returns the loader's result. The
 * loader comes before the background sync, which needs its refresh function.
 */
import { type ChatListLoader, useChatListLoader } from '../../core/realtime/chat-list-loader';
import { useBackgroundSync } from '../../core/realtime/background-sync';
import { useRealtimeSync } from '../../core/realtime/realtime-sync';
import { useChatFolders } from '../use-chat-folders';
import { useShellStore } from '../shell-state';

export function useSessionSteps(signedIn: boolean): ChatListLoader {
  const { folders } = useChatFolders();
  // The stored id, whichever screen the list pane shows.
  const activeChatId = useShellStore((state) => state.activeChatId);
  const list = useChatListLoader(signedIn, folders);
  useRealtimeSync(signedIn);
  useBackgroundSync({ enabled: signedIn, activeChatId, refreshChats: list.refresh });
  return list;
}
