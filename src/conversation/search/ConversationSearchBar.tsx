/*
 * Draws the search bar of the open chat: the input, a counter, buttons to step and close, and the
 * list of found messages. One call of useChatSearch holds the results, and its return value goes
 * down to the counter and the list, so both agree on the active result. Enter, the arrow buttons
 * and a press on a row all lead to show in that hook. When the active index changes, the list
 * scrolls the matching row into view.
 */
import type { KeyboardEvent } from 'react';
import type { ChatSearchHit } from '../../core/api/message-actions-api';
import { localFormat } from '../../core/stores/date-formats';
import { stripMarkdown } from '../../core/text/preview-text';
import { cn } from '../../ui/cn';
import { IconBtn } from '../../ui/controls/IconBtn';
import { closeSearch, useConversationState } from '../view/conversation-state';
import type { ConversationView } from '../view/conversation-view';
import { snippetOf } from './search-snippet';
import { SearchField } from './SearchField';
import { useChatSearch } from './use-chat-search';
import { MOST_HITS } from './use-secret-hits';
import styles from './ConversationSearchBar.module.css';

/** The search in the open chat. It stands below the header. */
export function ConversationSearchBar({ view }: { view: ConversationView }) {
  const search = useChatSearch(view);
  const { count, navigate } = search;

  const handleKeyDown = (event: KeyboardEvent) => {
    // While an input method composes a word, Enter only confirms that word and must not jump to a
    // result.
    if (event.key !== 'Enter' || event.nativeEvent.isComposing) return;
    event.preventDefault();
    navigate(event.shiftKey ? -1 : 1);
  };
  return (
    <search className={styles.bar}>
      <SearchField view={view} onKeyDown={handleKeyDown} />
      <output className={styles.count}>{countLabel(search)}</output>
      <IconBtn icon="chev-u" title="Предыдущий результат" disabled={count < 2} onClick={() => navigate(-1)} />
      <IconBtn icon="chev-d" title="Следующий результат" disabled={count < 2} onClick={() => navigate(1)} />
      <IconBtn icon="close" title="Закрыть поиск" onClick={() => closeSearch(view.state)} />
      {search.hits.length > 0 && <Hits view={view} search={search} />}
    </search>
  );
}

type Search = ReturnType<typeof useChatSearch>;

function countLabel({ isSearching, count, activeIndex, isMissing, isError }: Search): string {
  // This check comes first because loaded messages may already give a count while the wider search
  // still runs.
  if (isSearching) return '…';
  // The index starts at zero, so index 2 of 12 results reads "3/12".
  if (count > 0) return `${activeIndex + 1}/${count}`;
  // Words that are too short to search also end here, with an empty label instead of "not found".
  if (!isMissing) return '';
  return isError ? 'Нет ответа' : 'Не найдено';
}

function Hits({ view, search }: { view: ConversationView; search: Search }) {
  const { hits, words, activeIndex, show } = search;
  const jumpingTo = useConversationState(view.state, ({ jumpStatus }) =>
    jumpStatus?.status === 'loading' ? jumpStatus.messageId : null,
  );
  const loadedIds = new Set(search.localMatches);
  return (
    <div className={styles.hits}>
      {hits.map((hit, index) => (
        <button
          key={hit.id}
          ref={index === activeIndex ? bringIntoView : undefined}
          type="button"
          title={loadedIds.has(hit.id) ? 'Перейти к сообщению' : 'Загрузить и перейти к сообщению'}
          aria-current={index === activeIndex}
          className={cn(styles.hit, hit.id === jumpingTo && styles.loading)}
          onClick={() => show(hit.id)}
        >
          <Hit hit={hit} words={words} />
        </button>
      ))}
      {hits.length >= MOST_HITS && <p className={styles.more}>{TOO_MANY}</p>}
    </div>
  );
}

const TOO_MANY = `Показаны последние ${MOST_HITS}. Уточните запрос, чтобы найти более ранние.`;

function Hit({ hit: { text, author, createdAt }, words }: { hit: ChatSearchHit; words: string }) {
  // Markdown goes first, so the snippet is measured in the text that is shown. If the words are
  // then no longer found, match is empty and the row shows the start of the text without a mark.
  const { before, match, after } = snippetOf(stripMarkdown(text, '…'), words);
  // A missing and an unreadable date both become NaN, and the row then has no time.
  const time = createdAt ? Date.parse(createdAt) : Number.NaN;
  return (
    <>
      <span className={styles.meta}>
        {author && <b>{author}</b>}
        {!Number.isNaN(time) && <time>{DAY.format(time)}</time>}
      </span>
      <span key={`${words}\n${text}`} className={styles.text}>
        {before}
        {match && <mark>{match}</mark>}
        {after}
      </span>
    </>
  );
}

const DAY = localFormat({ day: '2-digit', month: 'short' });

/**
 * Since this function stays the same between renders, React calls it when a row becomes active,
 * not at each render. An inline function would pull the list back to the active row each time.
 * React passes null when the row stops being active.
 */
const bringIntoView = (row: HTMLElement | null) => row?.scrollIntoView({ block: 'nearest' });
