/*
 * Draws a modal with the latest messages of one chat. `useLastMessages` starts with the messages
 * the chat already holds, replaces them with a freshly loaded page once that is prepared, and
 * merges in live news for the same chat. The component renders that list and its loading state.
 */
import { useEffect, useState } from 'react';
import { getMessages } from '../../core/api/message-pages';
import { followMessages, withNews } from '../../core/realtime/message-copies';
import type { Chat } from '../../core/records/chat';
import type { Message } from '../../core/records/message';
import { prepareMessages } from '../../core/secret/prepare-messages';
import { Bubble } from '../../message/bubble/Bubble';
import { isOutgoingMessage } from '../../message/can-edit-message';
import { Avatar } from '../../ui/look/Avatar';
import { IconBtn } from '../../ui/controls/IconBtn';
import { showInAppToast } from '../../ui/layers/in-app-toast';
import { Modal } from '../../ui/layers/Modal';
import { useWaysOut } from '../../ui/layers/use-ways-out';
import styles from './ChatAvatarPeek.module.css';

/**
 * Limits the stored messages and the loaded page. Messages merged in from live news are not cut to
 * this number here.
 */
const SHOWN_MESSAGES = 8;

/** Shows the last messages of a chat without marking them as read. */
export function ChatAvatarPeek({ chat, onClose }: { chat: Chat; onClose: () => void }) {
  const { messages, isLoading } = useLastMessages(chat);
  useWaysOut(onClose);
  return (
    <Modal label={`Предпросмотр: ${chat.name}`} className={styles.peek} onClose={onClose}>
      <header className={styles.head}>
        <Avatar chat={chat} size={40} />
        <div className={styles.identity}>
          <b>{chat.name}</b>
          <span>{isLoading ? 'Загрузка...' : 'Просмотр без отметки прочтения'}</span>
        </div>
        <IconBtn icon="close" size={18} title="Закрыть" onClick={onClose} />
      </header>
      <div className={styles.messages}>
        <div>
          {messages.map((message) => (
            <Bubble
              key={message.id}
              msg={message}
              chatId={chat.id}
              outgoing={isOutgoingMessage(message, chat)}
              isGroupChat={chat.kind === 'group'}
            />
          ))}
          {messages.length === 0 && (
            <p className={styles.nothing}>{isLoading ? 'Загружаем сообщения...' : 'Сообщений нет'}</p>
          )}
        </div>
      </div>
    </Modal>
  );
}

/** The stored messages, until the service has sent the latest ones. */
function useLastMessages(chat: Chat) {
  const [messages, setMessages] = useState(() => lastOf(chat.messages));
  const [isLoading, setIsLoading] = useState(true);

  useEffect(() => {
    // Turned off by the cleanup, so an answer that arrives after closing or a change of chat is
    // ignored. The request itself still runs on.
    let isWanted = true;
    const load = async () => {
      const page = await getMessages(chat.id);
      // The whole page is prepared first and then cut to its last messages.
      const readable = lastOf(await prepareMessages(chat.id, page.messages));
      // An empty result leaves the stored messages on screen.
      if (isWanted && readable.length > 0) setMessages(readable);
    };
    load()
      .catch(() => {
        // Reports a failure only when the chat had no stored messages; otherwise those stay
        // visible and no toast appears.
        if (isWanted && !chat.messages?.length) reportFailure(chat);
      })
      .finally(() => {
        // Runs after success and failure alike, so the loading text does not stay forever after an
        // error.
        if (isWanted) setIsLoading(false);
      });
    return () => {
      isWanted = false;
    };
    // Uses the chat as it was when the preview opened.
    // oxlint-disable-next-line react-hooks/exhaustive-deps
  }, [chat.id]);

  // The result of `followMessages` becomes the cleanup of the effect, which ends the subscription
  // on closing.
  useEffect(
    () =>
      followMessages((news) => {
        // Updates from the current list and not from the one this effect first saw. The last
        // argument prefers the incoming copy of a message to the known one.
        if (news.chatId === chat.id) setMessages((known) => withNews(known, news, (_old, message) => message));
      }),
    [chat.id],
  );

  return { messages, isLoading };
}

/**
 * Of 20 messages the last 8 remain; of 3 all remain. An undefined list gives an empty one.
 */
const lastOf = (messages: readonly Message[] = []): readonly Message[] => messages.slice(-SHOWN_MESSAGES);

const reportFailure = ({ id, name }: Chat) =>
  showInAppToast({ title: name, body: 'Не удалось загрузить предпросмотр чата', tone: 'error', chatId: id });
