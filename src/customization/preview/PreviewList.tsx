/*
 * Lists the sample chats, filters them by name while the user types, and hands the pressed chat to
 * onOpen. The query is local, so it is empty again whenever the list is mounted anew. A chat
 * without unread messages gets no counter.
 */
import { useState } from 'react';
import type { Chat } from '../../core/records/chat';
import { searchable } from '../../core/text/searchable';
import { Counter } from '../../ui/controls/Counter';
import { ScreenHeader } from '../../ui/controls/ScreenHeader';
import { SearchInput } from '../../ui/controls/SearchInput';
import { Avatar } from '../../ui/look/Avatar';
import { THEME_PREVIEW_CHATS } from './theme-preview-data';
import styles from './ThemePreview.module.css';

export function PreviewList({ onOpen }: { onOpen: (chat: Chat) => void }) {
  const [query, setQuery] = useState('');
  // Name and query both pass through searchable, so they are compared in the same form. Treating
  // just one of them would lose matches. The preview text of a chat isn't searched.
  const found = THEME_PREVIEW_CHATS.filter(({ name }) => searchable(name).includes(searchable(query)));
  return (
    <div className={styles.page}>
      <ScreenHeader title="Чаты" />
      <SearchInput
        aria-label="Поиск"
        placeholder="Поиск"
        value={query}
        onChange={({ target }) => setQuery(target.value)}
      />
      <div className={styles.panel}>
        {found.map((chat) => (
          <button key={chat.id} type="button" className={styles.chat} onClick={() => onOpen(chat)}>
            <Avatar chat={chat} size={46} />
            <span className={styles.texts}>
              <b>{chat.name}</b>
              <span>{chat.preview}</span>
            </span>
            <span className={styles.end}>
              <small>{chat.time}</small>
              {chat.unread > 0 && <Counter count={chat.unread} />}
            </span>
          </button>
        ))}
      </div>
    </div>
  );
}
