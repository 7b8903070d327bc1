import { useEffectEvent, useLayoutEffect } from 'react';
import { useStore } from 'zustand';
import { useChat } from '../../core/stores/chat-store';
import { TCIcon } from '../../ui/look/TCIcon';
import type { ConversationView } from '../view/conversation-view';
import { placeAfter } from '../view/message-groups';
import { named } from '../../ui/controls/named';
import styles from './DateFilterBar.module.css';

/** Ends the filter by days, and shows how many messages have come since the filter began. */
export function DateFilterBar({ view: { chatId, dates, scroller } }: { view: ConversationView }) {
  const { before, messageIds } = useStore(dates.state);
  const { messages = [] } = useChat(chatId) ?? {};
  const news = messages
    .slice(placeAfter(before, messages))
    .filter(({ id, parentMessageId }) => !parentMessageId && !messageIds.has(id));
  const showNews = () => {
    dates.clear();
    scroller.goTo(0);
  };
  // When the user sends a message, the filter ends, so that the user sees the message.
  const hasWritten = news.some(({ from, pending }) => from === 'me' && pending);
  const showWritten = useEffectEvent(showNews);
  useLayoutEffect(() => {
    if (hasWritten) showWritten();
  }, [hasWritten]);
  return (
    <div className={styles.bar}>
      {news.length > 0 && (
        <button type="button" {...named('Показать новые сообщения')} className={styles.toNews} onClick={showNews}>
          <TCIcon name="back" size={18} />
        </button>
      )}
      <button type="button" className={styles.end} onClick={dates.clear}>
        Отключить фильтр по дате
      </button>
    </div>
  );
}
