/** What the main screen starts, and in which order. */

import { useEffect } from 'react';
import { sendKeptReadMarks } from '../../chats/read-mark';
import { checkSeenTopics } from '../../chats/topics-seen';
import { loadSystemChats } from '../../chats/official-chats';
import { useBackgroundSync } from '../../core/realtime/background-sync';
import { keepTrying } from '../../core/on-return';
import { type ChatListLoader, useChatListLoader } from '../../core/realtime/chat-list-loader';
import { useRealtimeSync } from '../../core/realtime/realtime-sync';
import { publishDeviceKey } from '../../core/secret/device-keys';
import { startWhenIdle } from '../../core/session-work';
import { useAuthStore } from '../../core/stores/auth-store';
import { watchDoubtfulCounts } from '../../core/stores/seen-ahead';
import { useSettingsStore } from '../../core/stores/settings-store';
import { useChatStore } from '../../core/stores/chat-store';
import { initializeMobileUx } from '../../platform/browser/app-state';
import { runWhenIdle } from '../../platform/browser/idle';
import { registerBackButton } from '../../platform/browser/back-handlers';
import { startUploadQueue } from '../../upload/upload-queue';
import { watchBackButtons } from '../navigation/back-steps';
import { watchIncomingLinks } from '../navigation/incoming-links';
import { watchNotesRequests } from '../navigation/notes-requests';
import { watchOpenRequests } from '../navigation/requests';
import { useOpenChat } from '../navigation/use-open-chat';
import { patchShell, shownChatId, useShellStore } from '../shell-state';
import { useFolderUpkeep, useChatFolders } from '../use-chat-folders';
import { useCustomizationBlock, useDisplaySettings } from '../use-display-settings';
import { useShellAddress } from '../use-shell-address';
import { useAppLifecycleBridge } from './use-app-lifecycle-bridge';
import { watchNotificationCounts } from '../../notifications/inbox/notification-counts';
import { useTitleAndBadge } from './use-title-and-badge';

/**
 * Starts everything that the main screen needs. Effects run in the order of these lines. Work of a session starts after
 * the sign-in and ends with the session.
 */
export function useStartUp(isSignedIn: boolean): ChatListLoader {
  const { folders } = useChatFolders();
  const activeChatId = useShellStore(shownChatId);

  useTitleAndBadge();
  useEffect(watchBackButtons, []);
  useShellAddress();
  useCustomizationBlock();
  usePhoneSetUp();
  useDisplaySettings();
  useUnsentMessages(isSignedIn);
  useUntoldReading(isSignedIn);
  const list = useChatListLoader(isSignedIn, folders);
  const isListShown = isSignedIn && !list.isLoading;
  useRealtimeSync(isSignedIn);
  usePublicKey(isListShown);
  useAppLifecycleBridge();
  useBackgroundSync({ enabled: isSignedIn, activeChatId, refreshChats: list.refresh });
  useEffect(() => (isSignedIn ? watchNotificationCounts() : undefined), [isSignedIn]);
  useSystemChats(isSignedIn);
  useFolderUpkeep(isListShown);
  useEffect(() => (isListShown ? startWhenIdle(loadPartsAhead, '') : undefined), [isListShown]);
  useOpenChat(isSignedIn, list.isLoading);
  useEffect(watchNotesRequests, []);
  useEffect(watchOpenRequests, []);
  useEffect(watchIncomingLinks, []);
  // Must be last: links and requests that have waited for the sign-in continue now, and need everything above.
  useEffect(() => patchShell({ isSignedIn }), [isSignedIn]);
  return list;
}

const loadPartsAhead = async () => (await import('./parts-ahead')).fetchPartsAhead;

function usePhoneSetUp(): void {
  useEffect(() => {
    initializeMobileUx();
    const registration = registerBackButton();
    return () => void registration.then((stop) => stop());
  }, []);
}

/** Messages that were not sent before the page closed. They appear in their chats when the list has loaded. */
function useUnsentMessages(isSignedIn: boolean): void {
  const chatCount = useChatStore(({ chats }) => chats.length);
  useEffect(() => {
    if (isSignedIn && chatCount > 0) runWhenIdle(restoreOutbox);
  }, [isSignedIn, chatCount]);
}

/** Waits for the settings, because they decide whether others may see what the user has read. */
function useUntoldReading(isSignedIn: boolean): void {
  const isReady = useSettingsStore(({ settings }) => settings !== null) && isSignedIn;
  useEffect(() => {
    if (!isReady) return;
    sendKeptReadMarks();
    watchDoubtfulCounts((chatId) => {
      checkSeenTopics(chatId).catch(() => {
        // The next record of the chat leads to another check.
      });
    });
  }, [isReady]);
}

async function restoreOutbox(): Promise<void> {
  const { restorePersistentOutbox } = await keepTrying(() => import('../../composer/sending/outbox-retry'));
  await restorePersistentOutbox();
  startUploadQueue();
  const { restoreEdits } = await keepTrying(() => import('../../composer/left-edits'));
  restoreEdits();
}

function usePublicKey(isListShown: boolean): void {
  const userId = useAuthStore(({ user }) => user?.id);
  useEffect(() => {
    // Until the service has the key, nobody can write secret messages to this device.
    if (userId && isListShown) runWhenIdle(() => void publishDeviceKey());
  }, [userId, isListShown]);
}

/** Loads the service's own accounts when the page is idle. Only one tab of the chat list shows them. */
function useSystemChats(isSignedIn: boolean): void {
  useEffect(() => {
    if (!isSignedIn) return;
    runWhenIdle(async () => {
      const systemChats = await loadSystemChats();
      patchShell({ systemChats });
    });
    return () => patchShell({ systemChats: [] });
  }, [isSignedIn]);
}
