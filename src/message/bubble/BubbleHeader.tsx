/*
 * Draws the parts above the content, each on its own condition: author, system badge, source of a
 * forwarded message, and answered message. Presses on a source's name or on the answered message
 * stop there, so the row around them does not handle them as well. A bot is opened by its username
 * through an app event, a person by id through `onForwardNameClick`.
 */
import type { MouseEvent } from 'react';
import { emitAppEvent } from '../../core/events';
import type { ForwardInfo, Message, ReplyInfo } from '../../core/records/message';
import { paletteColorFor } from '../../core/text/initials';
import { replyKindLabel } from '../../core/text/kind-labels';
import { previewText } from '../../core/text/preview-text';
import { cn } from '../../ui/cn';
import { TCIcon } from '../../ui/look/TCIcon';
import styles from './BubbleHeader.module.css';
import { emojifyText } from '../text/emoji';

interface BubbleHeaderProps {
  msg: Message;
  hasAuthor: boolean;
  onForwardNameClick?: (userId: string) => void;
  onScrollToReply?: (messageId: string) => void;
}

/** The part above the content: the author, the source of a forwarded message, and the answered message. */
export function BubbleHeader({ msg, hasAuthor, onForwardNameClick, onScrollToReply }: BubbleHeaderProps) {
  // The author's colour is chosen by `authorId`, and by the name only when the id is missing, so a
  // new name does not change the choice for an author with an id.
  const { author, authorId, forwardFrom, replyTo } = msg;
  return (
    <>
      {hasAuthor && (
        <div className={styles.author} style={{ '--who': paletteColorFor(authorId ?? author).fg } as object}>
          {author}
        </div>
      )}
      {msg.system && (
        <div className={styles.systemBadge}>
          <TCIcon name="settings" size={12} />
          Системное сообщение
        </div>
      )}
      {forwardFrom && <ForwardHeader source={forwardFrom} onNameClick={onForwardNameClick} />}
      {replyTo && <ReplyHeader replyTo={replyTo} isMine={msg.from === 'me'} onPress={onScrollToReply} />}
    </>
  );
}

interface ForwardHeaderProps {
  source: ForwardInfo;
  onNameClick?: (userId: string) => void;
}

/**
 * The name is a button only when there is something to open: a username for a bot or an id for a
 * person. A source of another type, or one without that value, shows the same name as plain text.
 */
function ForwardHeader({ source, onNameClick }: ForwardHeaderProps) {
  const { id, type, name, username } = source;
  const bot = type === 'bot' ? username : undefined;
  // Of a deleted bot, only its number is left, and a person may have the same.
  const userId = type === 'user' ? id : undefined;
  const handleClick = (event: MouseEvent) => {
    event.stopPropagation();
    // At most one of the two values is set, because each depends on a different `type`.
    if (bot) emitAppEvent('chat-open-handle', { handle: bot, kind: 'chat' });
    else if (userId) onNameClick?.(userId);
  };
  return (
    <div className={styles.forwardBanner}>
      <TCIcon name="share" size={14} />
      <span>Переслано от </span>
      {bot || userId ? (
        <button type="button" className={styles.forwardName} onClick={handleClick}>
          {name}
        </button>
      ) : (
        <span className={styles.forwardName}>{name}</span>
      )}
    </div>
  );
}

interface ReplyHeaderProps {
  replyTo: ReplyInfo;
  isMine: boolean;
  onPress?: (messageId: string) => void;
}

function ReplyHeader({ replyTo, isMine, onPress }: ReplyHeaderProps) {
  const { id, author, quote } = replyTo;
  const handleClick = (event: MouseEvent) => {
    event.stopPropagation();
    // A reply that lacks the id of its answered message still shows the header, but pressing it
    // leads nowhere.
    if (id) onPress?.(id);
  };
  return (
    <button type="button" className={styles.replyHeader} onClick={handleClick}>
      <span className={styles.replyFrom}>{author || (isMine ? 'Вы' : 'Собеседник')}</span>
      <span className={cn(styles.replyText, quote && styles.replyQuote)}>{emojifyText(replyLine(replyTo), 15)}</span>
    </button>
  );
}

/**
 * A quote wins over the full text, and the label of the kind is used when both are empty. A photo
 * answered without a quote or text therefore shows its kind, and a quoted part is marked with ❝.
 */
function replyLine({ text, quote, kind }: ReplyInfo): string {
  if (quote) return `❝ ${previewText(quote, 100)}`;
  return text ? previewText(text, 100) : replyKindLabel(kind);
}
