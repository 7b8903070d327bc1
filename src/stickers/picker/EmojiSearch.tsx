/*
 * Turns the typed text into rows of matching emoji. The query is deferred and trimmed, findEmojis
 * looks it up, and rowsOfEmojis arranges the result for the measured width of the scroller.
 * Without rows, an announced text says whether nothing was typed or nothing was found.
 */
import { useDeferredValue, useEffect, useMemo, useRef, useState } from 'react';
import { IconBtn } from '../../ui/controls/IconBtn';
import { SearchInput } from '../../ui/controls/SearchInput';
import { Announced } from '../../ui/controls/Announced';
import { findEmojis } from './emoji-data';
import { EmojiRow, rowsOfEmojis } from './EmojiRow';
import styles from './EmojiGrid.module.css';
import { useWidth, VisibleRows } from './VisibleRows';

/** Finds emoji by Russian and English words. */
export function EmojiSearch({ onPick, onClose }: { onPick: (unified: string) => void; onClose: () => void }) {
  const field = useRef<HTMLInputElement>(null);
  const scroller = useRef<HTMLDivElement>(null);
  const width = useWidth(scroller);
  const [query, setQuery] = useState('');
  // The field shows each key press at once, while the list may follow a little later. A query of
  // spaces only counts as empty.
  const searched = useDeferredValue(query).trim();
  const rows = useMemo(() => {
    const found = searched ? findEmojis(searched) : [];
    // Before the scroller is measured there are no rows; a width of zero would otherwise give one
    // emoji per row.
    return width > 0 ? rowsOfEmojis(found, width, 'found') : [];
  }, [searched, width]);
  // The field exists only while the search is open, so focusing it once on mounting covers each
  // opening.
  useEffect(() => field.current?.focus(), []);

  return (
    <>
      <div className={styles.searchBar}>
        <SearchInput
          ref={field}
          placeholder="Поиск эмодзи…"
          aria-label="Поиск эмодзи"
          autoComplete="off"
          value={query}
          onChange={(event) => setQuery(event.target.value)}
        />
        <IconBtn icon="close" size={14} title="Закрыть поиск" onClick={onClose} />
      </div>
      <div ref={scroller} className={styles.scroller}>
        {rows.length > 0 && <VisibleRows rows={rows}>{(row) => <EmojiRow row={row} onPick={onPick} />}</VisibleRows>}
        <Announced>
          {rows.length === 0 && <p className={styles.empty}>{searched ? 'Ничего не найдено' : 'Введите запрос…'}</p>}
        </Announced>
      </div>
    </>
  );
}
