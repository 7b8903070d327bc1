import { memo, useMemo } from 'react';
import type { Message } from '../../core/records/message';
import { Bubble } from '../../message/bubble/Bubble';
import type { RowActions } from '../../message/bubble/row-actions';
import { isOutgoingMessage } from '../../message/can-edit-message';
import { type SenderChat, withChannelSender } from '../view/message-groups';

/** What all rows of a list depend on besides their messages. */
export interface RowPlace extends SenderChat {
  isMember?: boolean;
  saved?: boolean;
  isThreadOpen: boolean;
  /** Undefined where every message knows it for itself. */
  commentsEnabled?: boolean;
}

interface MessageRowProps {
  message: Message;
  place: RowPlace;
  actions: RowActions;
  startsRun: boolean;
  endsRun: boolean;
  isSelected: boolean;
  isSelecting: boolean;
  isMenuOpen: boolean;
  /** The other side has read it, whatever its own status says. */
  isRead: boolean;
}

/** One message of the open chat. It is drawn again only when something it shows has changed. */
export const MessageRow = memo(function MessageRow({
  message,
  place,
  actions,
  startsRun,
  endsRun,
  isSelected,
  isSelecting,
  isMenuOpen,
  isRead,
}: MessageRowProps) {
  const { id: chatId, kind, isThreadOpen, commentsEnabled } = place;
  const shown = useMemo(() => withChannelSender(message, place, isThreadOpen), [message, place, isThreadOpen]);
  return (
    <Bubble
      actions={actions}
      msg={shown}
      chatId={chatId}
      outgoing={isOutgoingMessage(message, place)}
      selected={isSelected}
      selectMode={isSelecting}
      contextHighlight={isMenuOpen}
      isGroupChat={kind === 'group' || kind === 'channel'}
      // What the service says itself has nobody's face.
      showSenderAvatar={(kind === 'group' || isThreadOpen) && !(shown.system && !shown.author)}
      startsRun={startsRun}
      endsRun={endsRun}
      commentsEnabled={kind === 'channel' && !isThreadOpen ? commentsEnabled : false}
      forceRead={isRead}
    />
  );
});
