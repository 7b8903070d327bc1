import { type KeyboardEvent, type ReactNode, type RefObject, useEffect, useRef } from 'react';
import { isFocusFromMouse } from '../focus/lost-focus';
import { tabStopsIn } from '../focus/tab-stops';
import styles from './OneStop.module.css';

interface OneStopProps {
  /** The element that scrolls. */
  list: RefObject<HTMLElement | null>;
  /** The selector of the items. */
  items: string;
  /** Whether the keyboard first comes to the last visible item, instead of the first one. */
  startsAtEnd?: boolean;
  children: ReactNode;
}

/** Where the keyboard goes on in each list. */
const places = new WeakMap<HTMLElement, HTMLElement>();

/** For a list that scrolls to one of its items. The Tab key leads there next. */
export const goOnAtItem = (list: HTMLElement, item: HTMLElement): void => void places.set(list, item);

const isBelowTop = (item: HTMLElement, list: HTMLElement): boolean =>
  item.getBoundingClientRect().bottom > list.getBoundingClientRect().top + 1;
const isAboveEnd = (item: HTMLElement, list: HTMLElement): boolean =>
  item.getBoundingClientRect().top < list.getBoundingClientRect().bottom - 1;

/** Nowhere when the user has scrolled on: the Tab key shall not take away what they read. */
function placeInSight(list: HTMLElement): HTMLElement | undefined {
  const place = places.get(list);
  return place?.isConnected && isBelowTop(place, list) && isAboveEnd(place, list) ? place : undefined;
}

/**
 * Makes a long list a single stop of the Tab key. The arrows lead to the other items, and Tab from an item to the controls
 * inside it, and then out of the list.
 */
export function OneStop({ list, items, startsAtEnd = false, children }: OneStopProps) {
  const before = useRef<HTMLSpanElement>(null);
  const after = useRef<HTMLSpanElement>(null);

  useEffect(() => {
    const edges = [before.current, after.current].filter((edge) => edge !== null);
    const handleKeyDown = (event: globalThis.KeyboardEvent) => {
      if (event.key !== 'Tab' || event.defaultPrevented) return;
      const focused = document.activeElement;
      const item = focused?.closest<HTMLElement>(items);
      if (!item || !list.current?.contains(item)) {
        // Only now, because some screen readers would stop at these elements on their way through the page.
        if (list.current?.querySelector(items)) for (const edge of edges) edge.tabIndex = 0;
        return;
      }
      const place = placeInSight(list.current);
      if (place && place !== item) {
        // The user has pressed an answer, and wants to read what it quotes.
        event.preventDefault();
        place.focus();
        return;
      }
      const stops = [item, ...tabStopsIn(item)];
      if (focused !== (event.shiftKey ? item : stops.at(-1))) return;
      // The browser goes on from the element that has the focus after this event.
      const edge = event.shiftKey ? before.current : after.current;
      edge?.setAttribute('tabindex', '-1');
      edge?.focus({ preventScroll: true });
    };
    const handleKeyUp = () => {
      for (const edge of edges) edge.removeAttribute('tabindex');
    };
    document.addEventListener('keydown', handleKeyDown);
    document.addEventListener('keyup', handleKeyUp, true);
    return () => {
      document.removeEventListener('keydown', handleKeyDown);
      document.removeEventListener('keyup', handleKeyUp, true);
    };
  }, [list, items]);

  const readItems = () => [...(list.current?.querySelectorAll<HTMLElement>(items) ?? [])];

  /** Continues where the user was, if that is still in sight. */
  const enter = (edge: HTMLElement) => {
    const element = list.current;
    if (edge.tabIndex < 0 || !element) return;
    const findFirst = () =>
      startsAtEnd
        ? readItems().findLast((item) => isAboveEnd(item, element))
        : readItems().find((item) => isBelowTop(item, element));
    const item = placeInSight(element) ?? findFirst();
    item?.focus({ preventScroll: true });
    item?.scrollIntoView({ block: 'nearest' });
  };

  const handleArrow = (event: KeyboardEvent<HTMLElement>) => {
    const { key, target, ctrlKey, altKey, metaKey, shiftKey } = event;
    const step = STEPS[key];
    const item = target instanceof Element && target.closest<HTMLElement>(items);
    const isUsed = event.defaultPrevented || ctrlKey || altKey || metaKey || shiftKey;
    if (!step || !item || isUsed || target.matches(HAS_ARROWS)) return;
    // After a press of the mouse, the arrows scroll what one reads. Chats are only there to be chosen.
    if (isFocusFromMouse() && item.matches('article, [role=article]')) return;
    const all = readItems();
    const next = all[all.indexOf(item) + step];
    if (!next || goesOn(item, list.current, step)) return;
    event.preventDefault();
    next.focus();
  };

  return (
    // oxlint-disable-next-line jsx-a11y/no-static-element-interactions -- the items inside have the focus
    <div
      className={styles.place}
      onKeyDown={handleArrow}
      onFocus={({ target }) => {
        const item = target.closest<HTMLElement>(items);
        if (item && list.current) goOnAtItem(list.current, item);
      }}
    >
      <span ref={before} className={styles.edge} onFocus={({ currentTarget }) => enter(currentTarget)} />
      {children}
      <span ref={after} className={styles.edge} onFocus={({ currentTarget }) => enter(currentTarget)} />
    </div>
  );
}

const STEPS: Partial<Record<string, -1 | 1>> = { ArrowUp: -1, ArrowDown: 1 };
const HAS_ARROWS = 'input, textarea, select, audio, video, [role=slider], [contenteditable="true"]';

/** Whether an item is higher than the list and has more to show in this direction. The arrows then scroll. */
function goesOn(item: HTMLElement, list: HTMLElement | null, step: -1 | 1): boolean {
  const window = list?.getBoundingClientRect();
  const { top, bottom, height } = item.getBoundingClientRect();
  if (!window || height <= window.height) return false;
  return step < 0 ? top < window.top : bottom > window.bottom;
}
