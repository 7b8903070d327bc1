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
  menuMessageId: string | null;
  /** The other side has read everything up to this message. */
  peerReadUpToId: number;
  /** Where the messages begin that were unread when the chat was opened, and how many those are. */
  separatorId: string | null;
  unread: number;
  /** By the message after each gap, the oldest message of the part that begins there. */
  gaps: ReadonlyMap<string, string>;
}

/** The messages of one day. It is drawn again only when one of them has changed, came or went. */
export const DayMessages = memo(function DayMessages(props: DayMessagesProps) {
  const { label, messages, place, actions, selectedIds, peerReadUpToId, separatorId, unread, gaps } = props;

  // Only an avatar shows where a run ends: without any, the row before a new message stays as it is.
  const hasAvatars = place.kind === 'group' || place.isThreadOpen;
  const hasBreakBefore = ({ id }: Message) => id === separatorId || gaps.has(id);
  const renderMessageRow = (message: Message, index: number) => {
    const { id, from } = message;
    const next = messages[index + 1];
    const isReadByPeer = from === 'me' && isNumericId(id) && compareMessageIds(id, String(peerReadUpToId)) <= 0;
    return (
      <Fragment key={rowKey(message)}>
        {gaps.has(id) && <div className={styles.gap} data-gap-before={gaps.get(id)} />}
        {id === separatorId && (
          <div className={styles.unread}>
            {unread} {pluralRu(unread, 'непрочитанное', 'непрочитанных', 'непрочитанных')}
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

/** The days are put together anew with every message, mostly from the same ones. */
function hasSameContent(before: DayMessagesProps, now: DayMessagesProps): boolean {
  const names = Object.keys(now) as (keyof DayMessagesProps)[];
  const isSameDay =
    before.messages.length === now.messages.length &&
    before.messages.every((message, index) => message === now.messages[index]);
  return isSameDay && names.every((name) => name === 'messages' || before[name] === now[name]);
}

/** An own message keeps its row when the service gives it an id. */
const rowKey = ({ id, clientId }: Message): string => (clientId?.startsWith('pending-') ? clientId : id);
