import { memo } from 'react';
import type { Message } from '../../core/records/message';
import { findChat, useChatStore } from '../../core/stores/chat-store';
import { cn } from '../../ui/cn';
import { TCIcon } from '../../ui/look/TCIcon';
import { messageName } from './bubble-look';
import styles from './Bubble.module.css';
import { BubbleActions } from './BubbleActions';
import { isOutgoingMessage } from '../can-edit-message';
import { MessageTurn, type MessageTurnProps } from './MessageTurn';
import { NO_ACTIONS } from './row-actions';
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
}

/** One message of a conversation with all that stands around it. It is drawn again only when what it shows changes. */
export const Bubble = memo(function Bubble(props: BubbleProps) {
  const { msg, selected = false, selectMode = false, showSenderAvatar = false } = props;
  const { startsRun = true, endsRun = true, actions = NO_ACTIONS } = props;
  const isOutgoing = useIsOutgoing(props);
  const { swipeOffset, isHovered, gestures } = useBubbleGestures({ msg, actions, selected, selectMode });
  const hasAvatar = showSenderAvatar && !isMyself(msg);

  return (
    <div
      role="article"
      // oxlint-disable-next-line jsx-a11y/no-noninteractive-tabindex
      tabIndex={0}
      aria-label={selected ? `Выбрано: ${messageName(msg)}` : messageName(msg)}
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
          onUserClick={actions.onForwardNameClick}
          onChannelClick={actions.onSenderChannelClick}
        />
      )}
      {selectMode && (
        <span className={cn(styles.checkbox, selected && styles.checked)}>
          {selected && <TCIcon name="check" size={14} />}
        </span>
      )}
      {swipeOffset !== 0 && <SwipeIndicator offset={swipeOffset} />}
      <MessageTurn {...props} isOutgoing={isOutgoing} swipeOffset={swipeOffset} />
      {isHovered && !selectMode && !hasCoarsePointer() && <BubbleActions msg={msg} actions={actions} />}
    </div>
  );
});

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

/** A list says it for all its messages. Elsewhere it is only this that a message follows of all that happens in its chat. */
const useIsOutgoing = ({ outgoing, msg, chatId }: BubbleProps): boolean =>
  useChatStore(() => outgoing ?? isOutgoingMessage(msg, chatId ? findChat(chatId) : undefined));
