/*
 * Chooses at most one note for the list of a chat, through a chain of early returns whose order is
 * the rule: a comment thread comes first, then a chosen range of dates, then the chat itself.
 * Nearly all notes need an empty list, but the notice about a cut range and the introduction of
 * the other person can stand beside messages. The hooks all run before the first return, because
 * React needs the same hooks at each rendering.
 */
import { useStore } from 'zustand';
import type { Chat } from '../../core/records/chat';
import { isDirectChat, isPublicPreviewOnly } from '../../core/records/chat-rights';
import { isFromPeer } from '../history/chat-history';
import type { ConversationView } from '../view/conversation-view';
import { PeerIntroduction } from './PeerIntroduction';
import { usePeerAccountInfo } from './use-peer-account-info';
import styles from './MessageList.module.css';

interface ListNotesProps {
  view: ConversationView;
  chat: Chat;
  isEmpty: boolean;
}

/** The notes in the list of a chat that has few messages or none. */
export function ListNotes({ view, chat, isEmpty }: ListNotesProps) {
  const peer = usePeerAccountInfo(chat);
  const thread = useStore(view.comments.state);
  const isKnown = useStore(view.history.state, (history) => history.isKnown);
  const topicId = useStore(view.history.state, (history) => history.topicId);
  const peerHasWritten = useStore(view.history.state, (history) => history.peerHasWritten);
  const { range, isLoading, isTruncated } = useStore(view.dates.state);
  if (thread.isPostGone) return null;
  if (thread.isLoading) return isEmpty && <p className={styles.note}>Загрузка комментариев…</p>;
  if (thread.postId) return isEmpty && <p className={styles.note}>Напишите первый комментарий</p>;
  if (range) {
    // Silent here, because `LoadingPill` watches the same range and speaks up when loading takes
    // long.
    if (isLoading) return null;
    if (isEmpty) return <p className={styles.note}>За выбранный период сообщений нет</p>;
    return isTruncated && <p className={styles.cut}>{TOO_MANY}</p>;
  }
  if (!isKnown || topicId) return null;
  if (isPublicPreviewOnly(chat)) {
    return isEmpty && <p className={styles.note}>{chat.kind === 'bot' ? START_BOT : JOIN_TO_WRITE}</p>;
  }
  if (!isDirectChat(chat) || chat.saved) return isEmpty && <p className={styles.note}>Начните переписку</p>;
  // After the user has emptied a chat, the other person is introduced again.
  const hasPeerWritten = !isEmpty && (peerHasWritten || chat.messages?.some(isFromPeer));
  // An empty list makes `hasPeerWritten` false even when `peerHasWritten` is true. `peer` is null
  // until its request has ended, and nothing shows until then.
  return !hasPeerWritten && peer && <PeerIntroduction chat={chat} peer={peer} />;
}

const TOO_MANY = 'Показаны первые 1000 сообщений периода. Сузьте интервал, чтобы увидеть больше.';
const START_BOT = 'Запустите бота, чтобы начать диалог.';
const JOIN_TO_WRITE = 'Пока нет доступных сообщений. Писать можно после вступления.';
