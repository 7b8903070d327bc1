/** Finds the item of a context menu that a key selects. */

/**
 * The index of the item that a movement key selects. Null if the key does not move. For a menu with two columns,
 * `columns` contains the number of each item, or null for items outside the columns.
 */
export function moveInMenu(
  key: string,
  count: number,
  focused: number,
  columns?: readonly (number | null)[],
): number | null {
  if (count === 0) return null;
  if (key === 'Home') return 0;
  if (key === 'End') return count - 1;
  if (columns && key.startsWith('Arrow')) return moveInColumns(key, focused, columns);
  if (key === 'ArrowDown') return (focused + 1) % count;
  if (key === 'ArrowUp') return focused <= 0 ? count - 1 : focused - 1;
  return null;
}

/** The index of the next item that begins with the typed text, or else with its last letter. -1 if there is none. */
export function findTypedItem(texts: readonly string[], focused: number, typed: string): number {
  const order = texts.map((_, index) => (focused + 1 + index) % texts.length);
  const beginsWith = (start: string) => order.find((index) => normalize(texts[index]).startsWith(start));
  return beginsWith(typed) ?? beginsWith(typed.slice(-1)) ?? -1;
}

function moveInColumns(key: string, focused: number, columns: readonly (number | null)[]): number {
  const number = columns[focused] ?? null;
  if (number === null) return 0;
  const isLeft = number % 2 === 0;

  if (key === 'ArrowRight' || key === 'ArrowLeft') {
    const hasNeighbour = isLeft === (key === 'ArrowRight');
    const neighbour = hasNeighbour ? columns.indexOf(isLeft ? number + 1 : number - 1) : -1;
    return neighbour < 0 ? focused : neighbour;
  }
  const column = columns.flatMap((other, index) => (other !== null && other % 2 === number % 2 ? [index] : []));
  const step = key === 'ArrowDown' ? 1 : -1;
  return column.at((column.indexOf(focused) + step) % column.length) ?? focused;
}

const normalize = (text: string | undefined): string => (text ?? '').trim().toLocaleLowerCase('ru');

/** Focuses an item and scrolls its list to it. The page behind does not scroll. */
export function focusMenuItem(item: HTMLElement | null | undefined): void {
  item?.focus({ preventScroll: true });
  item?.scrollIntoView({ block: 'nearest' });
}
