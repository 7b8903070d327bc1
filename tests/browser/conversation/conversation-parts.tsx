/** Runs in the page. Shows the open chat without the main screen around it. */

import { createRoot } from 'react-dom/client';
import { Conversation } from '../../../src/conversation/Conversation';
import type { Message } from '../../../src/core/records/message';
import { findChat, useChatStore } from '../../../src/core/stores/chat-store';
import '../../../src/ui/tokens.css';
import '../../../src/ui/base.css';

export function show(chatId: string): void {
  Object.assign(document.documentElement.dataset, { theme: 'light', themePreset: 'system' });
  useChatStore.getState().setActiveChatId(chatId);
  const pane = document.body.appendChild(document.createElement('main'));
  pane.style.cssText = 'display: flex; height: 100vh';
  createRoot(pane).render(<Conversation chat={findChat(chatId) ?? null} onBack={() => {}} />);
}

const drawn = new Set<string>();

/** Notes from now on when a loaded message is rendered. */
export function watchMessages(chatId: string): void {
  const watch = (message: Message) =>
    new Proxy(message, {
      get: (target, key) => {
        // Other code reads messages too. Only the rendering of a bubble reads this field in `BubbleHeader`.
        if (key === 'forwardFrom' && new Error().stack?.includes('BubbleHeader')) drawn.add(target.id);
        return Reflect.get(target, key);
      },
    });
  useChatStore.setState(({ chats }) => ({
    chats: chats.map((chat) => (chat.id === chatId ? { ...chat, messages: chat.messages?.map(watch) } : chat)),
  }));
}

/** The messages that were rendered since the last call. */
export function takeDrawn(): string[] {
  const ids = [...drawn];
  drawn.clear();
  return ids;
}
