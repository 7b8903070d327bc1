import { Fragment, memo } from 'react';
import type { Message } from '../../core/records/message';
import { compareMessageIds, isNumericId } from '../../core/text/ids';
import { pluralRu } from '../../core/text/plural';
import type { RowActions } from '../../message/bubble/row-actions';
import { isSameRun } from '../view/message-groups';
import { MessageRow, type RowPlace } from './MessageRow';
import styles from './MessageList.module.css';

interface DayMessagesProps {
  label: string;
  messages: readonly Message[];
  place: RowPlace;
  actions: RowActions;
  selectedIds: ReadonlySet<string> | null;
  /** The message whose menu is open. */
  menuMessageId: string | undefined;
  /** The other person has read everything up to this message. */
  peerReadUpToId: number;
  /** When the chat was opened, the unread messages began here, and this was their number. */
  separatorId: string | null;
  unread: number;
  /**
   * Gaps between loaded messages. The key is the message after the gap, the value the oldest message of the part after
   * it.
   */
  gaps: ReadonlyMap<string, string>;
}

/** The messages of one day. Renders again only when one of them has changed, come or gone. */
export const DayMessages = memo(function DayMessages(props: DayMessagesProps) {
  const { label, messages, place, actions, selectedIds, peerReadUpToId, separatorId, unread, gaps } = props;

  // Only avatars depend on where a run ends. Without them, a new message does not change the row before it.
  const hasAvatars = place.kind === 'group' || place.isThreadOpen;
  const hasBreakBefore = ({ id }: Message) => id === separatorId || gaps.has(id);
  const renderMessageRow = (message: Message, index: number) => {
    const { id, from, parentMessageId } = message;
    const next = messages[index + 1];
    const isReadByPeer =
      from === 'me' && !parentMessageId && isNumericId(id) && compareMessageIds(id, String(peerReadUpToId)) <= 0;
    return (
      <Fragment key={rowKey(message)}>
        {gaps.has(id) && <div className={styles.gap} data-gap-before={gaps.get(id)} />}
        {id === separatorId && (
          <div className={styles.unread}>
            {`${unread} ${pluralRu(unread, 'непрочитанное', 'непрочитанных', 'непрочитанных')}`}
          </div>
        )}
        <MessageRow
          message={message}
          place={place}
          actions={actions}
          startsRun={hasBreakBefore(message) || !isSameRun(messages[index - 1], message, place.kind)}
          endsRun={!hasAvatars || !next || hasBreakBefore(next) || !isSameRun(message, next, place.kind)}
          isSelected={selectedIds?.has(id) ?? false}
          isSelecting={selectedIds !== null}
          isMenuOpen={id === props.menuMessageId}
          isRead={isReadByPeer || place.saved === true}
        />
      </Fragment>
    );
  };

  return (
    <section aria-label={label}>
      <div className={styles.day}>{label}</div>
      {messages.map(renderMessageRow)}
    </section>
  );
}, hasSameContent);

/** Every new message makes new arrays for all days, but most of the arrays have the same messages as before. */
function hasSameContent(before: DayMessagesProps, now: DayMessagesProps): boolean {
  const names = Object.keys(now) as (keyof DayMessagesProps)[];
  const isSameDay =
    before.messages.length === now.messages.length &&
    before.messages.every((message, index) => message === now.messages[index]);
  return isSameDay && names.every((name) => name === 'messages' || before[name] === now[name]);
}

/** A message of the user keeps its row when the service gives it an id. */
const rowKey = ({ id, clientId }: Message): string => (clientId?.startsWith('pending-') ? clientId : id);
