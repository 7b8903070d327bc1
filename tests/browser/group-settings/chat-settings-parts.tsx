/** Runs in the page. Shows the settings of a chat in the way the open chat does. */

import { QueryClientProvider } from '@tanstack/react-query';
import { createRoot } from 'react-dom/client';
import { GroupSettingsPanel } from '../../../src/group-settings/GroupSettingsPanel';
import { queryClient } from '../../../src/core/api/query-client';
import { getSignedInUserId } from '../../../src/core/stores/signed-in-user';
import { useChatStore } from '../../../src/core/stores/chat-store';
import '../../../src/ui/tokens.css';
import '../../../src/ui/base.css';

/**
 * Each call adds a main element with a root of its own. The chat has to be in the store already,
 * or the text for a missing chat is shown.
 */
export function showSettings(chatId: string, theme: string): void {
  Object.assign(document.documentElement.dataset, { theme, themePreset: 'system' });
  const root = createRoot(document.body.appendChild(document.createElement('main')));
  root.render(
    <QueryClientProvider client={queryClient}>
      <ChatSettings chatId={chatId} onClose={() => root.unmount()} />
    </QueryClientProvider>,
  );
}

function ChatSettings({ chatId, onClose }: { chatId: string; onClose: () => void }) {
  // The chat is read from the store rather than passed in, so a change that arrives there redraws
  // the open settings. When the chat leaves the store, the paragraph below takes their place.
  const chat = useChatStore(({ chats }) => chats.find(({ id }) => id === chatId));
  if (!chat) return <p>Чата больше нет</p>;
  return (
    <GroupSettingsPanel
      chat={chat}
      myId={getSignedInUserId() ?? ''}
      onClose={onClose}
      onDeleted={() => undefined}
      onOpenUserProfile={(userId) => document.body.append(`Профиль ${userId}`)}
    />
  );
}
