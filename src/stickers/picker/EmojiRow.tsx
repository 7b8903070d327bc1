/*
 * Cuts a list of emoji into rows of fixed height and draws one such row. rowsOfEmojis makes the
 * data for a given width, and EmojiRow uses the column count stored in it, so a short last row
 * keeps the same cell size as the others.
 */
import { memo } from 'react';
import type { Emoji } from './emoji-data';
import { EmojiButton } from './EmojiButton';
import styles from './EmojiGrid.module.css';
import type { GridRow } from './VisibleRows';

const CELL_WIDTH = 38;
const CELL_HEIGHT = 40;

export interface EmojiRowData extends GridRow {
  emojis: readonly Emoji[];
  columns: number;
  isEager: boolean;
}

export const EmojiRow = memo(function EmojiRow({
  row,
  onPick,
}: {
  row: EmojiRowData;
  onPick: (unified: string) => void;
}) {
  return (
    <div className={styles.row} style={{ gridTemplateColumns: `repeat(${row.columns}, minmax(0, 1fr))` }}>
      {row.emojis.map(({ unified }) => (
        <EmojiButton key={unified} unified={unified} eager={row.isEager} onPick={onPick} />
      ))}
    </div>
  );
});

/** Rows with as many emoji as fit into the width. */
export function rowsOfEmojis(emojis: readonly Emoji[], width: number, id: string): EmojiRowData[] {
  // A width of 360 gives 9 columns, so 20 emoji make 3 rows, the last with 2. At least one column
  // is kept, because zero would break the division below.
  const columns = Math.max(1, Math.floor(width / CELL_WIDTH));
  return Array.from({ length: Math.ceil(emojis.length / columns) }, (_, index) => ({
    key: `${id}:${index}`,
    height: CELL_HEIGHT,
    emojis: emojis.slice(index * columns, (index + 1) * columns),
    columns,
    isEager: id === 'recent',
  }));
}
