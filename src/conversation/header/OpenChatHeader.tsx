import { memo, type ReactNode, useState } from 'react';
import type { Chat } from '../../core/records/chat';
import { emitAppEvent } from '../../core/events';
import { getSignedInUserId } from '../../core/stores/signed-in-user';
import { ContextMenu } from '../../ui/menu/ContextMenu';
import { type MenuPoint, menuPointBelow } from '../../ui/menu/context-menu-position';
import { lateDialog } from '../../ui/layers/late';
import type { ConversationView } from '../view/conversation-view';
import { useConversationState } from '../view/conversation-state';
import { ConversationHeader } from './ConversationHeader';
import { buildHeaderMenuItems } from './header-menu';
import { useStatusLines } from './use-status-lines';

const GroupSettingsPanel = lateDialog(() =>
  import('../../group-settings/GroupSettingsPanel').then((module) => module.GroupSettingsPanel),
);

interface OpenChatHeaderProps {
  view: ConversationView;
  chat: Chat;
  isThreadOpen: boolean;
  onBack: () => void;
  onOpenProfile?: () => void;
  onOpenUserProfile?: (userId: string) => void;
  /** What stands below the bar. */
  children?: ReactNode;
}

/** The header with what is known of the open chat at this moment, and what its menu opens. */
export const OpenChatHeader = memo(function OpenChatHeader(props: OpenChatHeaderProps) {
  const { view, chat, isThreadOpen, onBack } = props;
  const [menuPoint, setMenuPoint] = useState<MenuPoint | null>(null);
  const [isSettingsOpen, setSettingsOpen] = useState(false);
  const selectedMsgs = useConversationState(view.state, ({ selectedIds }) => selectedIds);
  const lines = useStatusLines(view, chat);
  const { baseStatusLine, actionStatusLine } = isThreadOpen ? COMMENTS : lines;
  const closeSettings = () => {
    setSettingsOpen(false);
    emitAppEvent('chat-topics-updated', { chatId: chat.id });
  };
  const menuItems = buildHeaderMenuItems(chat, () => setSettingsOpen(true));
  return (
    <>
      <ConversationHeader
        chat={chat}
        baseStatusLine={baseStatusLine}
        actionStatusLine={actionStatusLine}
        isInsideChat={isThreadOpen}
        selectedMsgs={selectedMsgs}
        exitSelectMode={() => view.state.setState({ selectedIds: null })}
        onBack={isThreadOpen ? view.comments.close : onBack}
        onOpenProfile={props.onOpenProfile}
        toggleHeaderMenu={
          menuItems.length > 0
            ? ({ currentTarget }) => setMenuPoint(menuPoint ? null : menuPointBelow(currentTarget))
            : undefined
        }
        headerMenuOpen={menuPoint !== null}
      >
        {props.children}
      </ConversationHeader>
      {menuPoint && (
        <ContextMenu
          {...menuPoint}
          title={chat.name}
          subtitle="Действия с чатом"
          items={menuItems}
          customizationScope="chatHeader"
          onClose={() => setMenuPoint(null)}
        />
      )}
      {isSettingsOpen && (
        <GroupSettingsPanel
          chat={chat}
          myId={getSignedInUserId() ?? ''}
          onClose={closeSettings}
          onDeleted={onBack}
          onOpenUserProfile={props.onOpenUserProfile}
        />
      )}
    </>
  );
});

const COMMENTS = { baseStatusLine: { text: 'Комментарии' }, actionStatusLine: null };
