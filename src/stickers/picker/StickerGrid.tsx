/*
 * Arranges stickers in rows that fit the measured width, and keeps track of those that could not
 * be shown. Each cell reports its result to handleResult, which updates the set of lost addresses;
 * that set disables single cells. Once all are lost, a message replaces the rows until the next
 * attempt empties the set.
 */
import { useMemo, useRef, useState } from 'react';
import { useNextAttempt } from '../../core/use-next-attempt';
import type { Sticker } from '../sticker-urls';
import { StickerCell } from './StickerCell';
import styles from './StickerPanel.module.css';
import { type GridRow, useWidth, VisibleRows } from './VisibleRows';

const CELL_WIDTH = 84;
const MAX_CELL_HEIGHT = 96;

interface StickerGridProps {
  stickers: readonly Sticker[];
  onPick: (sticker: Sticker) => void;
  /** Shows a large preview during a long press. Null closes it. */
  onPreview?: (sticker: Sticker | null) => void;
}

interface StickerRow extends GridRow {
  stickers: readonly Sticker[];
}

/** Stickers to choose from. Unavailable stickers keep their places. */
export function StickerGrid({ stickers, onPick, onPreview }: StickerGridProps) {
  const scroller = useRef<HTMLDivElement>(null);
  const width = useWidth(scroller);
  const [lost, setLost] = useState<ReadonlySet<string>>(new Set());
  const columns = Math.max(1, Math.floor(width / CELL_WIDTH));
  // Compares only the sizes, so it relies on each address occurring once in the list. An empty
  // list is not unavailable.
  const isUnavailable = stickers.length > 0 && lost.size === stickers.length;
  const rows = useMemo(
    () => (width > 0 && !isUnavailable ? rowsOf(stickers, columns, width) : []),
    [stickers, columns, width, isUnavailable],
  );

  const handleResult = (url: string, isShown: boolean) => {
    // Leaves when the set already says the same: a lost sticker that failed again, or a good one
    // that was shown. Only a real change creates a new set and another render.
    if (lost.has(url) !== isShown) return;
    // Starts from the latest set, because several cells can report before the next render.
    setLost((before) => new Set(isShown ? [...before].filter((other) => other !== url) : [...before, url]));
  };
  // With the set empty, the rows are built again, and their new cells report fresh results.
  useNextAttempt(isUnavailable, () => setLost(new Set()));
  return (
    <div ref={scroller} className={styles.scroller}>
      {isUnavailable && <p className={styles.empty}>Стикерпак временно недоступен</p>}
      <VisibleRows rows={rows}>
        {(row) => (
          <div className={styles.row} style={{ gridTemplateColumns: `repeat(${columns}, minmax(0, 1fr))` }}>
            {row.stickers.map((sticker) => (
              <StickerCell
                key={sticker.url}
                sticker={sticker}
                isLost={lost.has(sticker.url)}
                onPick={onPick}
                onPreview={onPreview}
                onResult={handleResult}
              />
            ))}
          </div>
        )}
      </VisibleRows>
    </div>
  );
}

function rowsOf(stickers: readonly Sticker[], columns: number, width: number): StickerRow[] {
  // Cells are square until they reach the limit. A width of 360 has 4 columns and rows of 90; a
  // width of 400 also has 4, but its 100 is cut to 96.
  const height = Math.min(MAX_CELL_HEIGHT, width / columns);
  return Array.from({ length: Math.ceil(stickers.length / columns) }, (_, index) => ({
    key: String(index),
    height,
    stickers: stickers.slice(index * columns, (index + 1) * columns),
  }));
}
