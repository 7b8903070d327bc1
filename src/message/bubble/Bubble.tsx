import { memo } from 'react';
import { useShallow } from 'zustand/react/shallow';
import type { Message } from '../../core/records/message';
import { findChat, useChatStore } from '../../core/stores/chat-store';
import { cn } from '../../ui/cn';
import { TCIcon } from '../../ui/look/TCIcon';
import { messageName } from './bubble-look';
import styles from './Bubble.module.css';
import { BubbleActions } from './BubbleActions';
import { canEditMessage, isOutgoingMessage } from '../can-edit-message';
import { MessageTurn, type MessageTurnProps } from './MessageTurn';
import { SenderAvatar } from './SenderAvatar';
import { hasCoarsePointer, REPLY_SWIPE_PX, useBubbleGestures } from './use-bubble-gestures';

export interface BubbleProps extends MessageTurnProps {
  /** On the user's side; found out from message and chat when not given. */
  outgoing?: boolean;
  selected?: boolean;
  selectMode?: boolean;
  /** The message menu is open for it. */
  contextHighlight?: boolean;
  endsRun?: boolean;
  /** Lets actions appear beside the message under the mouse. */
  showActions?: boolean;

  onContext?: (msg: Message, x: number, y: number) => void;
  onQuickReact?: (msg: Message) => void;
  onReply?: (msg: Message) => void;
  onForward?: (msg: Message) => void;
  onEdit?: (msg: Message) => void;
  onSelect?: (messageId: string) => void;
  onSenderChannelClick?: () => void;
}

const DRAWN_PROPS = [
  ...(['msg', 'chatId', 'outgoing', 'selected', 'selectMode', 'contextHighlight', 'isGroupChat'] as const),
  ...(['showSenderAvatar', 'startsRun', 'endsRun', 'commentsEnabled', 'showActions', 'onCancel'] as const),
];

/**
 * One message of a conversation with all that stands around it. It is drawn again only when one of `DRAWN_PROPS`
 * changes: the other callbacks may be old ones, and read what they need when they are called.
 */
export const Bubble = memo(MessageRow, (before, after) => DRAWN_PROPS.every((name) => before[name] === after[name]));

function MessageRow(props: BubbleProps) {
  const { msg, chatId, selected = false, selectMode = false, showSenderAvatar = false } = props;
  const { startsRun = true, endsRun = true, showActions = true } = props;
  const rights = useChatRights(chatId);
  const { swipeOffset, isHovered, gestures } = useBubbleGestures({ ...props, selected, selectMode });
  const isOutgoing = props.outgoing ?? isOutgoingMessage(msg, rights);
  const hasAvatar = showSenderAvatar && !isMyself(msg);

  return (
    <div
      role="article"
      // oxlint-disable-next-line jsx-a11y/no-noninteractive-tabindex
      tabIndex={0}
      aria-label={messageName(msg)}
      data-msg-id={msg.id}
      className={cn(
        styles.row,
        isOutgoing && styles.rowOut,
        startsRun && styles.startsRun,
        hasAvatar && styles.withAvatar,
        selected && styles.rowSelected,
        props.contextHighlight && styles.rowHighlighted,
      )}
      {...gestures}
    >
      {hasAvatar && (
        <SenderAvatar
          msg={msg}
          isHidden={!endsRun}
          onUserClick={props.onForwardNameClick}
          onChannelClick={props.onSenderChannelClick}
        />
      )}
      {selectMode && (
        <span className={cn(styles.checkbox, selected && styles.checked)}>
          {selected && <TCIcon name="check" size={14} />}
        </span>
      )}
      {swipeOffset !== 0 && <SwipeIndicator offset={swipeOffset} />}
      <MessageTurn {...props} isOutgoing={isOutgoing} swipeOffset={swipeOffset} />
      {isHovered && showActions && !selectMode && !hasCoarsePointer() && (
        <BubbleActions
          msg={msg}
          canEdit={canEditMessage(msg, rights)}
          onReply={props.onReply}
          onEdit={props.onEdit}
          onForward={props.onForward}
          onContext={props.onContext}
        />
      )}
    </div>
  );
}

/** Nobody needs a picture of themselves, unless they speak as a channel. */
const isMyself = ({ from, senderChannel }: Message): boolean => from === 'me' && !senderChannel;

/** The arrow that appears where a swiped message has been, and fills when letting go will answer it. */
function SwipeIndicator({ offset }: { offset: number }) {
  const progress = Math.min(1, Math.abs(offset) / REPLY_SWIPE_PX);
  const side = offset > 0 ? { left: 6 } : { right: 6 };
  return (
    <span
      aria-hidden="true"
      className={cn(styles.swipeReply, progress === 1 && styles.swipeReplyArmed)}
      style={{ ...side, opacity: progress, scale: 0.5 + 0.5 * progress }}
    >
      <TCIcon name="reply" size={18} />
    </span>
  );
}

/** Only what a message's place depends on: a row must not follow all that happens in its chat. */
const useChatRights = (chatId: string | undefined) =>
  useChatStore(
    useShallow(() => {
      const chat = chatId ? findChat(chatId) : undefined;
      return chat && { kind: chat.kind, isMember: chat.isMember, myRole: chat.myRole };
    }),
  );
