/*
 * Gathers the inputs for the text below a chat's name and passes them to buildStatusLines at each
 * render. The loading flags come from the history's own store, connection and typing from the
 * realtime store, and two switches decide about counts and typing. Only the typing label is worded
 * here.
 */
import { useStore } from 'zustand';
import { useShallow } from 'zustand/react/shallow';
import { useOnlineStatus } from '../../core/api/reachability';
import type { Chat } from '../../core/records/chat';
import { isPublicPreviewOnly } from '../../core/records/chat-rights';
import { messagesOf, useChatStore } from '../../core/stores/chat-store';
import { useKnownPresence, useRealtimeStore } from '../../core/stores/realtime-store';
import { useSwitch } from '../../core/stores/switches';
import { useDelayedFlag } from '../../ui/hooks/use-delayed-flag';
import { useNow } from '../../ui/hooks/use-now';
import type { ConversationView } from '../view/conversation-view';
import { buildStatusLines } from './status-lines';

const CONNECTING_DELAY_MS = 2500;
/** Keeps times such as "2 мин назад" up to date. */
const nextRefresh = (now: Date): number => now.getTime() + 30_000;

/** What the header says below the chat's name, kept up to date. */
export function useStatusLines({ history }: ConversationView, chat: Chat) {
  const isLoading = useStore(history.state, (state) => state.isLoading);
  const isRefreshing = useStore(history.state, (state) => state.isRefreshing);
  useOnlineStatus();
  const knownChat = useKnownPresence(chat);
  // The selector builds a new object at each call, so useShallow compares its fields. Without it,
  // each change in the realtime store would look like a new value, even one that concerns another
  // chat.
  const { hasNetwork, connected, serverReachable, typing } = useRealtimeStore(
    useShallow((state) => ({
      hasNetwork: state.hasNetwork,
      connected: state.connected,
      serverReachable: state.serverReachable,
      typing: state.typingChatIds.has(chat.id) ? typingLabel(state.typingActions.get(chat.id)) : null,
    })),
  );
  // The count is shown only while messages load.
  const messageCount = useChatStore(() => (isLoading || isRefreshing ? messagesOf(chat.id).length : 0));
  const showStatusCounts = useSwitch('showStatusCounts');
  const isTypingShown = useSwitch('typingIndicators');
  // Either sign of a connection is enough to pass null, so the flag is raised only when both are
  // missing.
  const showConnectingStatus = useDelayedFlag(connected || serverReachable ? null : 'connecting', CONNECTING_DELAY_MS);
  const now = useNow(nextRefresh).getTime();

  return buildStatusLines({
    chat: knownChat,
    connected,
    effectiveOnline: hasNetwork,
    showConnectingStatus,
    isLoading,
    isRefreshing,
    messageCount,
    showStatusCounts,
    publicPreviewOnly: isPublicPreviewOnly(chat),
    typingLabel: isTypingShown ? typing : null,
    now,
  });
}

/** What somebody is doing in the chat right now. */
function typingLabel(action: string | undefined): string {
  // An unknown or missing action falls through to the general typing label, so a chat in
  // typingChatIds gets some label.
  if (action === 'recording_voice') return 'записывает голосовое...';
  return action === 'recording_round' ? 'записывает видео...' : 'печатает...';
}
