import { lazy, Suspense } from 'react';
import type { Chat } from '../core/records/chat';
import { ChatMenu } from './ChatMenu';
import type { ChatMenuPlace } from './chat-menu';

/** What lies over the list; there is never more than one such thing. */
export type Overlay =
  | { kind: 'menu'; chat: Chat; x: number; y: number }
  | { kind: 'peek'; chat: Chat }
  | { kind: 'new-chat' }
  | { kind: 'scanner' };

export interface ChatListOverlayProps {
  overlay: Overlay;
  /** For the menu of a chat. */
  placeOf: (chat: Chat) => ChatMenuPlace;
  onChatCreated: (chatId: string) => void;
  onClose: () => void;
}

const ChatAvatarPeek = lazy(() => import('./ChatAvatarPeek').then((module) => ({ default: module.ChatAvatarPeek })));
const NewChatModal = lazy(() => import('./NewChatModal').then((module) => ({ default: module.NewChatModal })));
const QrScannerSheet = lazy(() =>
  import('../auth/scanner/QrScannerSheet').then((module) => ({ default: module.QrScannerSheet })),
);

export function ChatListOverlay({ overlay, placeOf, onChatCreated, onClose }: ChatListOverlayProps) {
  if (overlay.kind === 'menu') {
    const { chat, x, y } = overlay;
    return <ChatMenu {...placeOf(chat)} key={chat.id} chat={chat} x={x} y={y} onDismiss={onClose} />;
  }
  return (
    <Suspense>
      {overlay.kind === 'peek' && <ChatAvatarPeek chat={overlay.chat} onClose={onClose} />}
      {overlay.kind === 'new-chat' && <NewChatModal onChatCreated={onChatCreated} onClose={onClose} />}
      {overlay.kind === 'scanner' && <QrScannerSheet onClose={onClose} />}
    </Suspense>
  );
}
