/*
 * Lays out all emoji categories as one long list of title rows and emoji rows, of which
 * VisibleRows does the rendering. The positions of the titles, computed from the row heights, link
 * the bar and the list in both directions: scrolling selects a category, and pressing a category
 * scrolls to it. The same positions show how far the content has moved when the recent emoji grow.
 */
import { type ReactNode, useLayoutEffect, useMemo, useRef, useState } from 'react';
import { EmojiImage } from '../../ui/look/EmojiImage';
import { type EmojiCategory, emojiCategories } from './emoji-data';
import { EmojiRow, type EmojiRowData, rowsOfEmojis } from './EmojiRow';
import styles from './EmojiGrid.module.css';
import { topsOf, useWidth, VisibleRows } from './VisibleRows';

/**
 * Row heights are known in advance, and startsOf builds the scroll positions from them. The title
 * has to be drawn at this height, or the positions are off.
 */
const TITLE_HEIGHT = 44;
const GLIDE_PX = 400;

interface EmojiSectionsProps {
  recent: readonly string[];
  onPick: (unified: string) => void;
  onSearch?: () => void;
  /** Stands between the categories and their emoji. */
  children: ReactNode;
}

interface TitleRow {
  key: string;
  height: number;
  title: string;
}

/** All categories below each other, and a bar with a button for each. */
export function EmojiSections({ recent, onPick, onSearch, children }: EmojiSectionsProps) {
  const scroller = useRef<HTMLDivElement>(null);
  const width = useWidth(scroller);
  const categories = useMemo(() => emojiCategories(recent), [recent]);
  const rows = useMemo(() => (width > 0 ? rowsOf(categories, width) : []), [categories, width]);
  const starts = useMemo(() => startsOf(rows), [rows]);
  const [activeId, setActiveId] = useState(categories[0]?.id);

  // The recent emoji can get a new row. Then the scroll position moves with it, so that the emoji under the finger
  // stays.
  const lastStart = useRef({ width, start: 0 });
  useLayoutEffect(() => {
    // The start of the last category moves by whatever is added above it. With 9 columns, a tenth
    // recent emoji opens a second row, and this start grows by 40.
    const start = starts.get(categories.at(-1)?.id ?? '') ?? 0;
    // Another width rearranges all rows, so the difference then says nothing about added emoji.
    // The new start is only remembered, which also covers the first measurement.
    const added = lastStart.current.width === width ? start - lastStart.current.start : 0;
    lastStart.current = { width, start };
    // Runs in a layout effect, before the browser paints, so the jump of the content is not seen.
    if (added) scroller.current?.scrollBy({ top: added });
  }, [categories, starts, width]);

  const handleScroll = () => {
    const top = scroller.current?.scrollTop ?? 0;
    // The entries are in the order of the rows, from top to bottom, so the last start that is not
    // below the scroll position belongs to the category in view. With starts 0 and 124, a position
    // of 130 selects the second.
    const passed = [...starts].findLast(([, start]) => start <= top);
    if (passed) setActiveId(passed[0]);
  };
  const handleCategory = (id: string) => {
    if (scroller.current) glideTo(scroller.current, starts.get(id) ?? 0);
    setActiveId(id);
  };

  return (
    <>
      <div className={styles.categories}>
        {categories.map(({ id, label, icon }) => (
          <button
            key={id}
            type="button"
            title={label}
            aria-pressed={id === activeId}
            onClick={() => handleCategory(id)}
          >
            <EmojiImage unified={icon} size={22} eager />
          </button>
        ))}
        {onSearch && (
          <button type="button" title="Поиск" className={styles.search} onClick={onSearch}>
            <EmojiImage unified="1f50d" size={22} alt="🔍" eager />
          </button>
        )}
      </div>
      {children}
      <div ref={scroller} className={styles.scroller} onScroll={handleScroll}>
        <VisibleRows rows={rows}>
          {(row) =>
            'title' in row ? <h3 className={styles.title}>{row.title}</h3> : <EmojiRow row={row} onPick={onPick} />
          }
        </VisibleRows>
      </div>
    </>
  );
}

/**
 * A title has the bare category id as its key, which startsOf uses to find the category. Emoji
 * rows have keys such as "recent:0", so the two kinds do not clash.
 */
const rowsOf = (categories: readonly EmojiCategory[], width: number): (TitleRow | EmojiRowData)[] =>
  categories.flatMap(({ id, label, emojis }) => [
    { key: id, height: TITLE_HEIGHT, title: label },
    ...rowsOfEmojis(emojis, width, id),
  ]);

/**
 * Scrolls smoothly, but only through the last few rows. On the whole way, hundreds of rows would be rendered for
 * nothing.
 */
function glideTo(scroller: HTMLElement, top: number): void {
  // The sign makes this work both ways. From 0 to 3000 it jumps to 2600 and glides down the last
  // 400; from 3000 to 0 it jumps to 400 and glides up.
  const way = top - scroller.scrollTop;
  if (Math.abs(way) > GLIDE_PX) scroller.scrollTop = top - Math.sign(way) * GLIDE_PX;
  scroller.scrollTo({ top, behavior: 'smooth' });
}

/** The position of each category. */
function startsOf(rows: readonly (TitleRow | EmojiRowData)[]): Map<string, number> {
  const tops = topsOf(rows);
  return new Map(rows.flatMap((row, index) => ('title' in row ? [[row.key, tops[index] ?? 0]] : [])));
}
