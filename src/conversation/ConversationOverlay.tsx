import { useEffect } from 'react';
import { emitAppEvent, onAppEvent } from '../core/events';
import type { Chat } from '../core/records/chat';
import { getSignedInUserId } from '../core/stores/signed-in-user';
import { lateDialog } from '../ui/layers/late';
import { ContextMenu } from '../ui/menu/ContextMenu';
import { MessageMenu } from './actions/MessageMenu';
import { buildHeaderMenuItems } from './header/header-menu';
import { closeOverlay, useConversationState } from './view/conversation-state';
import type { ConversationView } from './view/conversation-view';

export interface ConversationOverlayProps {
  view: ConversationView;
  chat: Chat;
  onBack: () => void;
  onOpenUserProfile?: (userId: string) => void;
}

const GroupSettingsPanel = lateDialog(() =>
  import('../group-settings/GroupSettingsPanel').then((module) => module.GroupSettingsPanel),
);

/** Whatever lies over the open chat: menus, dialogs and panels. */
export function ConversationOverlay({ view, chat, onBack, onOpenUserProfile }: ConversationOverlayProps) {
  const overlay = useConversationState(view.state, (state) => state.overlay);
  const isMenu = overlay?.kind === 'message-menu' || overlay?.kind === 'header-menu';
  useEffect(
    () => (isMenu ? onAppEvent('chat-composer-focus', () => closeOverlay(view.state, overlay)) : undefined),
    [view, overlay, isMenu],
  );
  if (!overlay) return null;
  const onClose = () => closeOverlay(view.state, overlay);

  switch (overlay.kind) {
    case 'message-menu':
      return <MessageMenu {...overlay} onClose={onClose} />;
    case 'header-menu':
      return (
        <ContextMenu
          {...overlay.point}
          title={chat.name}
          subtitle="Действия с чатом"
          items={buildHeaderMenuItems(view, chat)}
          customizationScope="chatHeader"
          onClose={onClose}
        />
      );
    case 'settings':
      return (
        <GroupSettingsPanel
          chat={chat}
          myId={getSignedInUserId() ?? ''}
          onClose={() => {
            onClose();
            emitAppEvent('chat-topics-updated', { chatId: chat.id });
          }}
          onDeleted={onBack}
          onOpenUserProfile={onOpenUserProfile}
        />
      );
  }
}
