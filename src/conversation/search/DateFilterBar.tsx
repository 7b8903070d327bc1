import { useStore } from 'zustand';
import { useChat } from '../../core/stores/chat-store';
import { TCIcon } from '../../ui/look/TCIcon';
import type { ConversationView } from '../view/conversation-view';
import { newMessages } from '../view/message-groups';
import styles from './DateFilterBar.module.css';

/** Ends the filter by days, and tells of messages that have come since it began. */
export function DateFilterBar({ view: { chatId, dates, scroller } }: { view: ConversationView }) {
  const { lastBefore, messageIds } = useStore(dates.state);
  const { messages = [] } = useChat(chatId) ?? {};
  const news = lastBefore ? newMessages([lastBefore], messages) : messages;
  const showNews = () => {
    dates.clear();
    scroller.goTo(0);
  };
  return (
    <div className={styles.bar}>
      {news.some(({ id, parentMessageId }) => !parentMessageId && !messageIds.has(id)) && (
        <button
          type="button"
          title="Показать новые сообщения"
          aria-label="Показать новые сообщения"
          className={styles.toNews}
          onClick={showNews}
        >
          <TCIcon name="back" size={18} />
        </button>
      )}
      <button type="button" className={styles.end} onClick={dates.clear}>
        Отключить фильтр по дате
      </button>
    </div>
  );
}
