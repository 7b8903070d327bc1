import { memo, useMemo } from 'react';
import type { Message } from '../../core/records/message';
import { Bubble } from '../../message/bubble/Bubble';
import type { RowActions } from '../../message/bubble/row-actions';
import { isOutgoingMessage } from '../../message/can-edit-message';
import { type SenderChat, withChannelSender } from '../view/message-groups';

/** The values that all rows of a list share. */
export interface RowPlace extends SenderChat {
  isMember?: boolean;
  saved?: boolean;
  isThreadOpen: boolean;
  /** Undefined when each message has its own value. */
  commentsEnabled?: boolean;
  /** The minutes from local time to UTC. */
  zone: number;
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
  /** Whether the other person has read the message. This counts more than the message's own status. */
  isRead: boolean;
}

/** One message of the open chat. Renders again only when something visible has changed. */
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
      // Messages of the service itself have no author and no picture.
      showSenderAvatar={(kind === 'group' || isThreadOpen) && !(shown.system && !shown.author)}
      startsRun={startsRun}
      endsRun={endsRun}
      commentsEnabled={kind === 'channel' && !isThreadOpen ? commentsEnabled : false}
      forceRead={isRead}
      zone={place.zone}
    />
  );
});
