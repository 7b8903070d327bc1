/*
 * Turns a question about messages into a confirmation dialog and carries out the answer. The
 * wording comes from the question, and the optional box decides whether the action applies to
 * everyone or only to the user. On confirmation, carryOut chooses the action by what the question
 * is about.
 */
import { useState } from 'react';
import type { Chat } from '../../core/records/chat';
import { deleteConversationMessage, deleteMessagesBulk } from '../../message/delete-messages';
import { emojifyText } from '../../message/text/emoji';
import { Checkbox } from '../../ui/controls/Checkbox';
import { ConfirmDialog } from '../../ui/layers/ConfirmDialog';
import { markImportant, pinMessage } from '../actions/mark-messages';
import { endSelection, type MessageQuestion } from '../view/conversation-state';
import type { ConversationView } from '../view/conversation-view';
import { subjectOf, textsOf } from './message-questions';
import styles from './ConversationDialogs.module.css';

const EMOJI_SIZE = 15;

interface ConversationDialogsProps {
  view: ConversationView;
  chat: Chat;
  question: MessageQuestion;
  onClose: () => void;
}

/** Asks for confirmation before messages are pinned, marked as important or deleted. */
export function ConversationDialogs({ view, chat, question, onClose }: ConversationDialogsProps) {
  // The initializers run once, on mount, so the wording stays the same while the dialog is open,
  // even if the chat changes behind it. Another question needs a fresh mount to get its own texts.
  const [texts] = useState(() => textsOf(chat, question));
  const [subject] = useState(() => subjectOf(chat, question));
  // Without a box nothing changes this value, so the texts alone then decide the scope.
  const [isForAll, setForAll] = useState(texts.isForAll);
  const { title, textForAll, textForMe, box, answer, isDanger = false } = texts;
  return (
    <ConfirmDialog
      title={title}
      subject={subject && emojifyText(subject, EMOJI_SIZE)}
      message={<Outcome text={isForAll ? textForAll : textForMe} other={box && (isForAll ? textForMe : textForAll)} />}
      confirmLabel={answer}
      danger={isDanger}
      onConfirm={() => carryOut(view, question, isForAll)}
      onClose={onClose}
    >
      {box && (
        <label className={styles.box}>
          <Checkbox checked={isForAll} onChange={setForAll} />
          {box}
        </label>
      )}
    </ConfirmDialog>
  );
}

/** Both sentences always take up their space. So the buttons stay in place when the user ticks the box. */
const Outcome = ({ text, other }: { text: string; other?: string }) => (
  <span className={styles.outcome}>
    <span>{text}</span>
    <span aria-hidden="true">{other}</span>
  </span>
);

/**
 * Starts the action and does not wait for it: void drops the result, so the dialog learns nothing
 * about success or failure from here.
 */
function carryOut({ chatId, state }: ConversationView, question: MessageQuestion, isForAll: boolean): void {
  const scope = isForAll ? 'all' : 'me';
  switch (question.about) {
    case 'pin':
    case 'unpin':
      return void pinMessage(chatId, question.messageId, { pinned: question.about === 'pin', scope });
    case 'important':
      return void markImportant(chatId, question.messageId, scope);
    case 'deletion':
      return void deleteConversationMessage(chatId, question.message, scope);
    case 'selection':
      // The messages to delete come from the question, so the selection can end before the
      // deletion has started.
      endSelection(state);
      return void deleteMessagesBulk(chatId, question.messages, scope);
  }
}
