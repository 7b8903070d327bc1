/*
 * Draws the one overlay that the conversation state names, or nothing when it names none. The kind
 * of the overlay picks the branch, and its other fields become props of the component there. The
 * two menus are imported directly, while the other components come through `lateDialog` and a
 * dynamic import. Closing goes back to the same state through `closeOverlay`, so the component
 * keeps no state of its own, and a branch may also replace its overlay by opening another.
 */
import { useEffect } from 'react';
import { emitAppEvent, onAppEvent } from '../core/events';
import type { Chat } from '../core/records/chat';
import { getSignedInUserId } from '../core/stores/signed-in-user';
import { runWhenIdle } from '../platform/browser/idle';
import { lateDialog } from '../ui/layers/late';
import { MessageMenu } from './actions/MessageMenu';
import { HeaderMenu } from './header/HeaderMenu';
import { closeOverlay, openOverlay, type Overlay, useConversationState } from './view/conversation-state';
import type { ConversationView } from './view/conversation-view';

interface ConversationOverlayProps {
  view: ConversationView;
  chat: Chat;
  onBack: () => void;
  onOpenUserProfile?: (userId: string) => void;
}

const GroupSettingsPanel = lateDialog(() =>
  import('../group-settings/GroupSettingsPanel').then((module) => module.GroupSettingsPanel),
);

const ConversationDialogs = lateDialog(() =>
  import('./overlays/ConversationDialogs').then((module) => module.ConversationDialogs),
);
const EmojiSheet = lateDialog(() => import('./overlays/EmojiSheet').then((module) => module.EmojiSheet));
const StatusPicker = lateDialog(() => import('./overlays/StatusPicker').then((module) => module.StatusPicker));
const SeenByDialog = lateDialog(() => import('./overlays/SeenByDialog').then((module) => module.SeenByDialog));
const MessageInfoModal = lateDialog(() =>
  import('./overlays/MessageInfoModal').then((module) => module.MessageInfoModal),
);
const SaveAsNoteModal = lateDialog(() => import('../notes/SaveAsNoteModal').then((module) => module.SaveAsNoteModal));
const ImportantMessagesPanel = lateDialog(() =>
  import('./overlays/ImportantMessagesPanel').then((module) => module.ImportantMessagesPanel),
);
const ScheduledPanel = lateDialog(() => import('./overlays/ScheduledPanel').then((module) => module.ScheduledPanel));
const DateFilterPanel = lateDialog(() => import('./search/DateFilterPanel').then((module) => module.DateFilterPanel));

/** These overlays close when the user turns to the composer. */
const ENDED_BY_WRITING = new Set<Overlay['kind']>(['message-menu', 'header-menu', 'reactions', 'dates']);

/** The menu, dialog or panel that lies over the open chat. */
export function ConversationOverlay({ view, chat, onBack, onOpenUserProfile }: ConversationOverlayProps) {
  const overlay = useConversationState(view.state, (state) => state.overlay);
  const endsWithWriting = overlay !== null && ENDED_BY_WRITING.has(overlay.kind);
  // The listener exists only while one of the kinds in the set is open; for the others the effect
  // returns undefined and there is nothing to undo. What `onAppEvent` returns serves as the
  // cleanup. `overlay` is among the dependencies so that the handler closes the overlay now shown
  // and not an earlier one.
  useEffect(
    () => (endsWithWriting ? onAppEvent('chat-composer-focus', () => closeOverlay(view.state, overlay)) : undefined),
    [view, overlay, endsWithWriting],
  );
  // The network may be gone when somebody deletes what they have just written.
  useEffect(() => runWhenIdle(() => void ConversationDialogs.preload()), []);
  // This return has to stay below the hooks, since React needs the same hooks in the same order on
  // every render, with or without an overlay.
  if (!overlay) return null;
  // The call names the overlay of this render and not just the state, so a late call from an old
  // dialog still says which overlay it meant.
  const onClose = () => closeOverlay(view.state, overlay);

  switch (overlay.kind) {
    case 'message-menu': {
      const openReactions = () => openOverlay(view.state, { kind: 'reactions', messageId: overlay.message.id });
      // The spread supplies the message, the position and the items. The two callbacks come after
      // it and would win over fields of the same name.
      return <MessageMenu {...overlay} onClose={onClose} onMoreReactions={openReactions} />;
    }
    case 'header-menu':
      return <HeaderMenu view={view} chat={chat} point={overlay.point} onClose={onClose} />;
    case 'question':
      return <ConversationDialogs view={view} chat={chat} question={overlay.question} onClose={onClose} />;
    case 'reactions':
      return <EmojiSheet messageId={overlay.messageId} onClose={onClose} />;
    case 'statuses':
      return <StatusPicker chatId={chat.id} messageId={overlay.messageId} onClose={onClose} />;
    case 'seen-by':
      return <SeenByDialog chatId={chat.id} messageId={overlay.messageId} onClose={onClose} />;
    case 'audience':
      return (
        <MessageInfoModal
          chatId={chat.id}
          messageId={overlay.messageId}
          onOpenUserProfile={onOpenUserProfile}
          onClose={onClose}
        />
      );
    case 'note':
      return <SaveAsNoteModal text={overlay.text} senderName={overlay.senderName} onClose={onClose} />;
    case 'important':
      return <ImportantMessagesPanel chatId={chat.id} onClose={onClose} />;
    case 'scheduled':
      return <ScheduledPanel chatId={chat.id} onClose={onClose} />;
    case 'dates':
      return <DateFilterPanel view={view} onClose={onClose} />;
    case 'settings':
      return (
        <GroupSettingsPanel
          chat={chat}
          myId={getSignedInUserId() ?? ''}
          onClose={() => {
            // Closes first and then announces the topics, at every close, whether or not anything
            // was changed in the panel. Deleting the group takes the other way, through `onBack`.
            onClose();
            emitAppEvent('chat-topics-updated', { chatId: chat.id });
          }}
          onDeleted={onBack}
          onOpenUserProfile={onOpenUserProfile}
        />
      );
  }
}
