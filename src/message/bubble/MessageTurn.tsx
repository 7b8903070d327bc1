import { useState } from 'react';
import { emitAppEvent } from '../../core/events';
import type { Message } from '../../core/records/message';
import { useSwitch } from '../../core/stores/switches';
import { isNumericId } from '../../core/text/ids';
import { pluralRu } from '../../core/text/plural';
import { Btn } from '../../ui/controls/Btn';
import { cn } from '../../ui/cn';
import { TCIcon } from '../../ui/look/TCIcon';
import { isMediaGroup } from '../bodies/body-kinds';
import { bubbleLookOf } from './bubble-look';
import { BubbleHeader } from './BubbleHeader';
import { BubbleMeta } from './BubbleMeta';
import { MessageContent } from '../bodies/MessageContent';
import styles from './MessageTurn.module.css';
import { NO_ACTIONS, type RowActions } from './row-actions';
import { ReactionsRow } from './ReactionsRow';

export interface MessageTurnProps {
  msg: Message;
  chatId?: string;
  /** True in groups and channels. */
  isGroupChat?: boolean;
  showSenderAvatar?: boolean;
  /** A run of messages by one author has one name, above the first message, and one avatar, beside the last. */
  startsRun?: boolean;
  /** Whether a post has comments. By default, the message itself decides. */
  commentsEnabled?: boolean;
  /** Shows the user's own message as read. */
  forceRead?: boolean;
  allowLinkPreviews?: boolean;
  /** The minutes from local time to UTC. Another value renders the times again. */
  zone?: number;
  /** Always pass the same object. A new object renders every message again. */
  actions?: RowActions;
}

interface Place {
  metaId?: string;
  isOutgoing: boolean;
  swipeOffset: number;
}

/** The bubble with the notes beside it and the button for its comments. */
export function MessageTurn({ metaId, isOutgoing, swipeOffset, ...props }: MessageTurnProps & Place) {
  const { msg, chatId, isGroupChat = false, showSenderAvatar = false, startsRun = true } = props;
  const { actions = NO_ACTIONS } = props;
  const [hasJustArrived] = useState(() => isNewMessage(msg, Date.now()));
  const largeEmoji = useSwitch('largeEmoji');
  const areCommentsOn = !msg.system && (props.commentsEnabled ?? msg.commentsEnabled ?? false);
  const look = bubbleLookOf(msg, { isGroupChat, showSenderAvatar, startsRun, areCommentsOn, largeEmoji });
  const direction = isOutgoing ? 'out' : 'in';

  const { reactions = [], messageStatuses = [] } = msg;
  const reactionsRow = reactions.length + messageStatuses.length > 0 && (
    <ReactionsRow id={metaId && reactionsIdOf(metaId)} msg={msg} onReact={actions.onReact} />
  );
  const content = (
    <MessageContent
      msg={msg}
      chatId={chatId}
      hasLeadingContext={look.hasAuthor}
      bareMedia={look.isMediaOnly}
      mediaSizeBadges={false}
      allowLinkPreviews={props.allowLinkPreviews}
    />
  );
  return (
    <div
      className={cn(styles.turn, styles[direction], msg.pending && styles.pending, hasJustArrived && styles.entering)}
      style={swipeOffset === 0 ? undefined : { transform: `translateX(${swipeOffset}px)`, transition: 'none' }}
    >
      {look.isBare ? (
        <>
          <div className={styles.bare}>{content}</div>
          <div className={styles.belowBare}>{reactionsRow}</div>
        </>
      ) : (
        <div
          data-bubble-dir={direction}
          className={cn(
            styles.bubble,
            styles[direction],
            startsRun && styles.startsRun,
            look.isEmojiOnly && styles.emojiOnly,
            msg.system && styles.systemBubble,
            msg.kind === 'file' && styles.fileBubble,
            isMediaGroup(msg) && styles.mediaGroupBubble,
            look.isMedia && styles.mediaBubble,
            look.isMediaOnly && styles.mediaOnlyBubble,
          )}
        >
          <BubbleHeader
            msg={msg}
            hasAuthor={look.hasAuthor}
            onForwardNameClick={actions.onForwardNameClick}
            onScrollToReply={actions.onScrollToReply}
          />
          {content}
          {reactionsRow}
        </div>
      )}
      {areCommentsOn && !msg.parentMessageId && <CommentsButton msg={msg} chatId={chatId} />}
      <BubbleMeta
        id={metaId}
        msg={msg}
        isShort={look.isBare}
        forceRead={props.forceRead}
        onRetry={actions.onRetry}
        onCancel={actions.onCancel}
        onSeenBy={isGroupChat ? actions.onSeenBy : undefined}
      />
    </div>
  );
}

/** The message also refers to its reactions, so that screen readers read them with its time. */
export const reactionsIdOf = (metaId: string): string => `${metaId}-reactions`;

/** Stands in for a message that cannot be drawn. */
export function PlainTurn({ isOutgoing }: Pick<Place, 'isOutgoing'>) {
  const direction = isOutgoing ? 'out' : 'in';
  return (
    <div className={cn(styles.turn, styles[direction])}>
      <div className={cn(styles.bubble, styles[direction])}>Не удалось показать сообщение</div>
    </div>
  );
}

const ARRIVAL_MS = 3000;

/** Only new messages of others slide in. The user's own message appears at once when the user sends it. */
const isNewMessage = ({ from, rawTime = '' }: Message, now: number): boolean =>
  from === 'them' && Math.abs(now - Date.parse(rawTime)) < ARRIVAL_MS;

function CommentsButton({ msg, chatId }: Pick<MessageTurnProps, 'msg' | 'chatId'>) {
  const count = msg.commentCount ?? 0;
  return (
    <Btn
      size="sm"
      variant="secondary"
      // The service does not know the post yet, so its comments could not be opened.
      disabled={!isNumericId(msg.id)}
      className={styles.commentsButton}
      onClick={(event) => {
        event.stopPropagation();
        if (chatId) emitAppEvent('chat-open-comments', { chatId, messageId: msg.id });
      }}
    >
      <TCIcon name="chat" size={15} />
      <span className={styles.commentsCount}>
        {`${count.toLocaleString('ru-RU')} ${pluralRu(count, 'комментарий', 'комментария', 'комментариев')}`}
      </span>
    </Btn>
  );
}
