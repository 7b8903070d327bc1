/*
 * Draws a poll and sends the user's votes. A press either sends a vote at once or, where several
 * answers must be given in one go, collects picks until the button below is pressed. Both ways go
 * through one sender, which lets a single request run at a time, shows a temporary poll meanwhile
 * and then writes the answer into the chat store. The card draws whichever poll is valid at the
 * moment, the temporary or the stored one, so all totals and states are derived from that.
 */
import { type CSSProperties, type MouseEvent, useRef, useState } from 'react';
import { useToastIfLeft } from '../../ui/layers/refusals';
import { invalidateMessagesCache } from '../../core/api/message-pages';
import { emitAppEvent } from '../../core/events';
import type { Message, Poll, PollOption, PollOptionId } from '../../core/records/message';
import { useChatStore } from '../../core/stores/chat-store';
import { pluralRu } from '../../core/text/plural';
import { sendPollVotes, setPollVote } from '../../polls/polls-api';
import { PollVotersButton } from '../../polls/PollVotersButton';
import { Btn } from '../../ui/controls/Btn';
import { cn } from '../../ui/cn';
import { shielded } from '../../ui/second-press';
import { TCIcon } from '../../ui/look/TCIcon';
import { findChatOfMessage } from '../message-chat';
import { MediaTile } from './MediaTile';
import type { MessageContentProps } from './MessageContent';
import styles from './PollCard.module.css';
import { openInViewer } from './open-viewer';
import { percentOf, withVote } from './poll-votes';

/** Shows a poll with its votes and lets the user vote. */
export function PollCard({ msg, chatId }: MessageContentProps) {
  return msg.poll ? <OpenPoll msg={msg} storedPoll={msg.poll} chatId={chatId} /> : '📊 Опрос';
}

interface OpenPollProps {
  msg: Message;
  storedPoll: Poll;
  chatId?: string;
}

function OpenPoll({ msg, storedPoll, chatId }: OpenPollProps) {
  const { poll, isSending, sendVotes } = useVotes(msg.id, storedPoll, chatId);
  const [picks, setPicks] = useState<PollOptionId[]>([]);

  const cover = { kind: 'photo', url: poll.coverUrl ?? undefined };
  // Counts votes and not people, so the percentages are shares of all votes given: 1 and 2 votes
  // make a total of 3, shown as 33% and 67%.
  const total = poll.options.reduce((sum, { votes }) => sum + votes, 0);
  const isClosed = Boolean(poll.closedAt);
  const isLocked = !poll.allowRevote && poll.myOptionIds.length > 0;
  // Without revoting, the first vote locks the poll. If each press were sent at once, a second
  // answer could never be added, so the picks are collected first. With revoting allowed, each
  // press is sent directly even when several answers are possible.
  const isPickedFirst = poll.multiple && !poll.allowRevote;
  const hasBoxes = isPickedFirst && !isClosed && !isLocked;

  const vote = (id: PollOptionId) => {
    // A locked or sending option is only marked with `aria-disabled`, which does not stop clicks,
    // so the press has to be refused here.
    if (isClosed || isLocked || isSending) return;
    // A second press takes the pick back: with picks [1, 2], pressing 2 leaves [1].
    if (isPickedFirst) setPicks(picks.includes(id) ? picks.filter((pick) => pick !== id) : [...picks, id]);
    else {
      // Whether the vote is set or withdrawn is read from the expected poll, so the request always
      // agrees with what the card shows.
      const expected = withVote(poll, id);
      void sendVotes(() => setPollVote(poll.id, id, expected.myOptionIds.includes(id)), expected);
    }
  };

  const submitPollVotes = async (event: MouseEvent<HTMLButtonElement>) => {
    event.stopPropagation();
    // No expected poll is passed, so the stored votes stay visible until the answer comes. The
    // picks are cleared only on success, and after a failure the user can send them again.
    if (await sendVotes(() => sendPollVotes(poll.id, picks))) setPicks([]);
  };

  const renderPollOption = ({ id, text, votes }: PollOption) => {
    const percent = percentOf(votes, total);
    const isChosen = poll.myOptionIds.includes(id);
    const isPicked = hasBoxes && picks.includes(id);
    return (
      <button
        key={id}
        type="button"
        aria-pressed={isChosen || isPicked}
        disabled={isClosed}
        // A disabled button would lose the focus with the vote.
        aria-disabled={isLocked || isSending}
        className={cn(styles.option, isChosen && styles.chosen)}
        style={{ '--share': `${percent}%` } as CSSProperties}
        onClick={shielded((event) => {
          event.stopPropagation();
          vote(id);
        })}
      >
        {hasBoxes && <span className={styles.box}>{isPicked && <TCIcon name="check" size={14} />}</span>}
        <span className={styles.answer}>{text}</span>
        <span className={cn(styles.percent, total === 0 && styles.unknown)}>
          {isChosen && <TCIcon name="check" size={14} />}
          <span>{`${percent}%`}</span>
        </span>
      </button>
    );
  };

  return (
    <div className={styles.poll}>
      {cover.url && (
        <div className={styles.cover}>
          <MediaTile file={cover} frameRatio={16 / 9} onOpen={() => openInViewer(msg, [cover])} />
        </div>
      )}
      <div data-selectable-text>
        <div className={styles.question}>{poll.question}</div>
        {poll.description && <div className={styles.description}>{poll.description}</div>}
        <div className={styles.about}>
          {[
            `${poll.anonymous ? 'Анонимное' : 'Открытое'} голосование`,
            `${total} ${pluralRu(total, 'голос', 'голоса', 'голосов')}`,
            ...(isClosed ? ['Завершён'] : []),
          ].join(' · ')}
        </div>
      </div>
      {!poll.anonymous && <div className={styles.voters}>{total > 0 && <PollVotersButton pollId={poll.id} />}</div>}
      {poll.options.map(renderPollOption)}
      {hasBoxes && (
        <Btn size="sm" disabled={picks.length === 0 || isSending} onClick={shielded(submitPollVotes)}>
          Голосовать
        </Btn>
      )}
    </div>
  );
}

/** Sends one vote at a time. The card shows the expected result until the message itself is updated. */
function useVotes(messageId: string, storedPoll: Poll, chatId?: string) {
  // `instead` remembers which stored poll the temporary one stands in for, so that it can be
  // dropped once the message has a different one.
  const [expected, setExpected] = useState<{ poll: Poll; instead: Poll } | null>(null);
  const [isSending, setIsSending] = useState(false);
  // State changes only with the next render, so two quick presses could both see `isSending` as
  // false. The ref changes at once and stops the second.
  const isInFlight = useRef(false);
  const toastIfLeft = useToastIfLeft();

  const expect = (poll: Poll | null | undefined) => setExpected(poll ? { poll, instead: storedPoll } : null);

  const sendVotes = async (
    send: () => Promise<Poll | undefined>,
    expectedPoll: Poll | null = null,
  ): Promise<boolean> => {
    if (isInFlight.current) return false;
    isInFlight.current = true;
    setIsSending(true);
    expect(expectedPoll);
    try {
      const poll = await send();
      // The answer replaces the guess. If the request resolves without a poll, this clears the
      // guess and the stored poll is shown again.
      expect(poll);
      // Looked up only after the answer, so that the check below sees changes that reached the
      // store during the request.
      const chat = findChatOfMessage(messageId);
      const shownIn = chat?.id;
      invalidateMessagesCache(shownIn ?? chatId);
      // An event can bring this vote before the answer does, and later votes of other people with it.
      const current = chat?.messages?.find(({ id }) => id === messageId)?.poll;
      // True if the message's poll was replaced during the request and already has the same own
      // votes, such as '2' and '2'. Writing the answer then could undo newer votes of others. The
      // comparison depends on order: '1,2' differs from '2,1'.
      const isKnown = current !== storedPoll && String(current?.myOptionIds) === String(poll?.myOptionIds);
      if (poll && shownIn && !isKnown) useChatStore.getState().updateMessagePoll(shownIn, messageId, poll);
      if (poll) emitAppEvent('chat-poll-voted', { poll });
      return true;
    } catch (error) {
      expect(null); // The card shows the earlier votes again.
      toastIfLeft('Не удалось проголосовать', error);
      return false;
    } finally {
      isInFlight.current = false;
      setIsSending(false);
    }
  };

  // During a request the temporary poll stays even if the stored one changes. Afterwards it counts
  // only while the stored poll is the same object as at the press, so any update of the message
  // ends it.
  const isExpected = expected && (isSending || expected.instead === storedPoll);
  return { poll: isExpected ? expected.poll : storedPoll, isSending, sendVotes };
}
