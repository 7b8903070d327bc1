/*
 * Checks the calculations behind the context menu without rendering it: which items are shown and
 * in what order, where the menu is placed, and which item a key selects. The items are written as
 * short texts and read back as texts, so each case shows a whole menu before and after.
 */
import { describe, expect, it } from 'vitest';
import { arrangeContextMenuItems, type ContextMenuItem } from './context-menu-items';
import { findTypedItem, moveInMenu } from './context-menu-keys';
import { placeMenu } from './use-menu-place';

/** Describes a menu as text: "-" is a divider, "!" marks danger, "+" an advanced item. */
function menu(text: string): ContextMenuItem[] {
  return text.split(' ').map((word) => {
    if (word === '-') return { divider: true };
    return { label: word.replace(/[!+]/g, ''), danger: word.includes('!'), advanced: word.includes('+') };
  });
}
/**
 * Drops the marks for danger and advanced items, so the cases see these only through order,
 * dividers and the fold.
 */
const read = (items: readonly ContextMenuItem[]) => items.map((item) => (item.divider ? '-' : item.label)).join(' ');

describe('the items of a menu', () => {
  it.each([
    ['- reply - - delete! -', 'reply - delete'],
    ['copy delete!', 'copy - delete'],
    ['delete! copy', 'delete copy'],
    ['reply edit - forward info+ link+ pin - delete!', 'reply edit - forward pin Ещё действия - delete'],
    ['reply info+', 'reply Ещё действия'],
    ['info+ - delete!', 'Ещё действия - delete'],
    ['reply - hidden - copy', 'reply - copy'],
  ])('%s reads %s', (items, shown) => {
    expect(read(arrangeContextMenuItems(menu(items), ['hidden']))).toBe(shown);
  });

  it('moves rare items into a submenu that is filtered like the rest', () => {
    // The hidden item is removed before the rare ones are counted, so the description says 2 and
    // not 3.
    const [, fold] = arrangeContextMenuItems(menu('reply info+ hidden+ link+'), ['hidden']);
    expect(fold?.description).toBe('Дополнительные команды: 2');
    // The submenu's items are no longer marked as advanced. Otherwise, arranging them again would
    // fold them into yet another submenu.
    expect(read(arrangeContextMenuItems(fold?.submenu ?? [], []))).toBe('info link');
  });
});

describe('the place of a menu', () => {
  const bounds = { left: 8, top: 8, right: 1016, bottom: 792 };
  it.each([
    ['below the point', { x: 100, y: 200 }, 300, { x: 100, y: 200, opensUp: false }],
    ['above it at the lower edge', { x: 100, y: 700 }, 300, { x: 100, y: 392, opensUp: true }],
    ['left of it at the right edge', { x: 1000, y: 200 }, 300, { x: 740, y: 200, opensUp: false }],
    ['ending at the edge of its button', { x: 1000, y: 200, endsAtX: true }, 300, { x: 724, y: 200, opensUp: false }],
    ['pushed up where it fits neither way', { x: 100, y: 400 }, 600, { x: 100, y: 192, opensUp: false }],
  ])('is %s', (_case, point, height, place) => {
    // For height 300 at y 700, the lower end would be 1000, beyond 792, so the menu goes above:
    // 700 - 300 - 8 = 392. For height 600 at y 400, above would be -208, so it stays downward and
    // is pushed to 792 - 600 = 192.
    expect(placeMenu(point, { width: 276, height }, bounds)).toEqual(place);
  });
});

describe('the keys of a menu', () => {
  it.each([
    ['ArrowDown', -1, 0],
    ['ArrowDown', 3, 0],
    ['ArrowUp', -1, 3],
    ['ArrowUp', 0, 3],
    ['Home', 2, 0],
    ['End', 1, 3],
    ['ArrowRight', 1, null],
  ])('%s leads from %i to %s', (key, from, to) => {
    // A start of -1 means that no item has the focus.
    expect(moveInMenu(key, 4, from)).toBe(to);
  });

  // A reaction, then five items in two columns: 0 1 / 2 3 / 4.
  it.each([
    ['ArrowRight', 1, 2],
    ['ArrowRight', 2, 2],
    ['ArrowRight', 5, 5],
    ['ArrowLeft', 4, 3],
    ['ArrowDown', 5, 1],
    ['ArrowUp', 2, 4],
    ['ArrowDown', 0, 0],
  ])('%s leads in two columns from %i to %i', (key, from, to) => {
    // Index 5 ends the left column of indexes 1, 3 and 5, so ArrowDown wraps to 1. Index 0 is
    // outside the columns, and any arrow from there leads to 0.
    expect(moveInMenu(key, 6, from, [null, 0, 1, 2, 3, 4])).toBe(to);
  });

  it.each([
    ['у', -1, 1],
    ['у', 1, 2],
    ['уд', 1, 2],
    ['хк', -1, 3],
    ['щ', 0, -1],
  ])('"%s" typed at %i finds %i', (typed, from, found) => {
    // The search starts after the focused item, so "у" at 1 finds 2. No text begins with "хк", so
    // its last letter alone finds 3.
    expect(findTypedItem(['Ответить', ' Убрать', 'Удалить', 'Копировать'], from, typed)).toBe(found);
  });
});
