import { memo, useId } from 'react';
import type { Message } from '../../core/records/message';
import { cn } from '../../ui/cn';
import { ErrorBoundary } from '../../ui/layers/ErrorBoundary';
import { TCIcon } from '../../ui/look/TCIcon';
import { messageName } from './bubble-look';
import styles from './Bubble.module.css';
import { BubbleActions } from './BubbleActions';
import { MessageTurn, PlainTurn, type MessageTurnProps, reactionsIdOf } from './MessageTurn';
import { NO_ACTIONS } from './row-actions';
import { SenderAvatar } from './SenderAvatar';
import { hasCoarsePointer, REPLY_SWIPE_PX, useBubbleGestures } from './use-bubble-gestures';

interface BubbleProps extends MessageTurnProps {
  /** Whether the message stands on the user's side. */
  outgoing: boolean;
  selected?: boolean;
  selectMode?: boolean;
  /** Whether the menu of this message is open. */
  contextHighlight?: boolean;
  endsRun?: boolean;
}

/** One message of a conversation with everything around it. Renders again only when something visible changes. */
export const Bubble = memo(function Bubble(props: BubbleProps) {
  const { msg, selected = false, selectMode = false, showSenderAvatar = false } = props;
  const { outgoing, startsRun = true, endsRun = true, actions = NO_ACTIONS } = props;
  const metaId = useId();
  const { swipeOffset, isHovered, gestures } = useBubbleGestures({ msg, actions, selected, selectMode });
  const hasAvatar = showSenderAvatar && !isMyself(msg);

  return (
    <div
      role="article"
      // oxlint-disable-next-line jsx-a11y/no-noninteractive-tabindex
      tabIndex={0}
      aria-label={selected ? `Выбрано: ${messageName(msg)}` : messageName(msg)}
      aria-describedby={`${metaId} ${reactionsIdOf(metaId)}`}
      data-msg-id={msg.id}
      className={cn(
        styles.row,
        outgoing && styles.rowOut,
        startsRun && styles.startsRun,
        hasAvatar && styles.withAvatar,
        actions.onSelect && styles.selectable,
        selectMode && styles.selecting,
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
      <ErrorBoundary subject={msg} standIn={<PlainTurn isOutgoing={outgoing} />}>
        <MessageTurn {...props} metaId={metaId} isOutgoing={outgoing} swipeOffset={swipeOffset} />
      </ErrorBoundary>
      {isHovered && !selectMode && !hasCoarsePointer() && <BubbleActions msg={msg} actions={actions} />}
    </div>
  );
});

/** The user's own messages need no avatar, unless they are sent in the name of a channel. */
const isMyself = ({ from, senderChannel }: Message): boolean => from === 'me' && !senderChannel;

/** The arrow beside a swiped message. It is filled when the swipe is long enough for a reply. */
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
