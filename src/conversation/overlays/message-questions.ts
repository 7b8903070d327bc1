import type { Chat } from '../../core/records/chat';
import type { Message } from '../../core/records/message';
import { isDirectChat, mayPin } from '../../core/records/chat-rights';
import { messagePreview } from '../../core/stores/chat-merge';
import { findMessage } from '../../core/stores/chat-store';
import { introduceText, notificationMessagePreview, previewText } from '../../core/text/preview-text';
import { deleteScopeFor, isForeignComment } from '../../message/delete-rights';
import { pinnedLine } from '../header/pinned-messages';
import type { MessageQuestion } from '../view/conversation-state';

/** The texts and the box of a question to the user. */
interface QuestionTexts {
  title: string;
  /** The consequence when it applies to everybody, and when it applies only to the user. */
  textForAll: string;
  textForMe: string;
  /** The label of the box that chooses between the two. Missing when there is no choice. */
  box?: string;
  /** The state of the box at first. Without a box, the final answer. */
  isForAll: boolean;
  answer: string;
  isDanger?: boolean;
}

export function textsOf(chat: Chat, question: MessageQuestion): QuestionTexts {
  switch (question.about) {
    case 'pin':
    case 'unpin':
      return pinTexts(chat, question.about);
    case 'important':
      return IMPORTANT;
    case 'deletion':
      return deletionTexts(chat, question.message);
    case 'selection':
      return selectionTexts(chat, question.messages);
  }
}

const SUBJECT_LENGTH = 64;

/** The message that the question is about. Of several messages, their authors. */
export function subjectOf(chat: Chat, question: MessageQuestion): string | undefined {
  if (question.about === 'selection') return chat.saved ? undefined : authorsOf(chat, question.messages);
  if (question.about === 'deletion') return lineOf(chat, question.message);
  const { messageId } = question;
  const message = findMessage(chat.id, messageId);
  if (message) return lineOf(chat, message);
  // Most pins are older than what is loaded.
  const pin = chat.pinnedMessages?.find(({ id }) => id === messageId);
  return pin && pinnedLine(chat, pin, undefined);
}

/** Who wrote the message, and how it begins. */
const lineOf = (chat: Chat, message: Message): string => introduceText(authorOf(chat, message), beginningOf(message));

function beginningOf(message: Message): string {
  const { text, caption, attachments = [] } = message;
  if (attachments.length < 2) return previewText(messagePreview(message), SUBJECT_LENGTH);
  // The user may have pressed on one file, and mean only that.
  return notificationMessagePreview(message, previewText(text || caption, SUBJECT_LENGTH));
}

const authorOf = ({ name }: Chat, { from, author = name }: Message): string => (from === 'me' ? 'Вы' : author);

/** Most selected messages are off screen by then. A wrong one is mostly by somebody else. */
function authorsOf(chat: Chat, messages: readonly Message[]): string {
  const names = messages.filter((message) => !isForeignComment(message, chat)).map((one) => authorOf(chat, one));
  return [...new Set(names)].map((name) => `${name} (${names.filter((one) => one === name).length})`).join(', ');
}

function pinTexts(chat: Chat, about: 'pin' | 'unpin'): QuestionTexts {
  const answer = about === 'pin' ? 'Закрепить' : 'Открепить';
  const outcome = about === 'pin' ? 'закреплено' : 'откреплено';
  const isShared = mayPin(chat) && !chat.saved;
  return {
    title: `${answer} сообщение?`,
    textForAll: `Сообщение будет ${outcome} у всех участников.`,
    textForMe: `Сообщение будет ${outcome} только у вас.`,
    box: isShared ? `Также ${answer.toLowerCase()} ${othersIn(chat)}` : undefined,
    isForAll: isShared,
    answer,
  };
}

const IMPORTANT: QuestionTexts = {
  title: 'Сделать сообщение важным?',
  textForAll: 'Выберите, где появится отметка важного сообщения.',
  textForMe: 'Выберите, где появится отметка важного сообщения.',
  box: 'Также сделать важным у собеседника',
  isForAll: true,
  answer: 'Сделать важным',
};

function deletionTexts(chat: Chat, message: Message): QuestionTexts {
  const isForAll = deleteScopeFor(message, chat) === 'all';
  return {
    title: 'Удалить сообщение?',
    textForAll: 'Сообщение будет удалено у всех участников.',
    textForMe: 'Сообщение будет скрыто только у вас.',
    box: isForAll && !chat.saved ? `Также удалить ${othersIn(chat)}` : undefined,
    isForAll,
    answer: 'Удалить',
    isDanger: true,
  };
}

const OWN_COMMENTS = 'Будут удалены только выбранные ваши комментарии. Чужие комментарии сохранятся.';

function selectionTexts(chat: Chat, messages: readonly Message[]): QuestionTexts {
  const areComments = chat.kind === 'channel' && messages.some(({ parentMessageId }) => parentMessageId);
  return {
    title: `Удалить ${messages.filter((message) => !isForeignComment(message, chat)).length} сообщ.?`,
    textForAll: areComments
      ? OWN_COMMENTS
      : 'Сообщения будут удалены у всех, где у вас есть право. Остальные будут скрыты только у вас.',
    textForMe: areComments ? OWN_COMMENTS : 'Сообщения будут скрыты только у вас.',
    // Saved messages have no other readers.
    box: chat.saved ? undefined : `Также удалить ${othersIn(chat)}`,
    isForAll: true,
    answer: 'Удалить',
    isDanger: true,
  };
}

const othersIn = (chat: Chat): string => (isDirectChat(chat) ? 'у собеседника' : 'у всех участников');
