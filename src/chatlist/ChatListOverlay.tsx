/*
 * Turns the one overlay value of the list into the component that shows it. The kind picks the
 * component and also tells which data exists, so a chat can only be read where the overlay has
 * one. The dialogs and the scanner are split off and loaded on demand or ahead of time, while the
 * chat menu is an ordinary import and comes with the list.
 */
import type { Chat } from '../core/records/chat';
import { lateDialog } from '../ui/layers/late';
import { ChatMenu } from './row/ChatMenu';
import type { ChatMenuPlace } from './row/chat-menu';

/** The overlay above the list. There is at most one. */
export type Overlay =
  | { kind: 'menu'; chat: Chat; x: number; y: number }
  | { kind: 'peek'; chat: Chat }
  | { kind: 'new-chat' }
  | { kind: 'scanner' };

interface ChatListOverlayProps {
  overlay: Overlay;
  /** The options for the menu of a chat. */
  placeOf: (chat: Chat) => ChatMenuPlace;
  onChatCreated: (chatId: string) => void;
  onClose: () => void;
}

const ChatAvatarPeek = lateDialog(() => import('./row/ChatAvatarPeek').then((module) => module.ChatAvatarPeek));
const NewChatModal = lateDialog(() => import('./new-chat/NewChatModal').then((module) => module.NewChatModal));
const QrScannerSheet = lateDialog(() =>
  import('../auth/scanner/QrScannerSheet').then((module) => module.QrScannerSheet),
);

/** Loads the overlays early, so that they also open without a network. */
export function preloadOverlays(): void {
  // The loads start side by side and nobody waits for them, so the caller goes on at once.
  for (const { preload } of [NewChatModal, ChatAvatarPeek, QrScannerSheet]) void preload();
}

export function ChatListOverlay({ overlay, placeOf, onChatCreated, onClose }: ChatListOverlayProps) {
  switch (overlay.kind) {
    case 'menu': {
      const { chat, x, y } = overlay;
      // The key gives another chat a fresh menu, so no state of the previous chat's menu carries
      // over. The options are worked out anew at each render.
      return <ChatMenu {...placeOf(chat)} key={chat.id} chat={chat} x={x} y={y} onDismiss={onClose} />;
    }
    case 'peek':
      return <ChatAvatarPeek chat={overlay.chat} onClose={onClose} />;
    case 'new-chat':
      return <NewChatModal onChatCreated={onChatCreated} onClose={onClose} />;
    case 'scanner':
      return <QrScannerSheet onClose={onClose} />;
  }
}
