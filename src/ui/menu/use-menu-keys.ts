import { type KeyboardEvent, useRef } from 'react';
import { findTypedItem, focusMenuItem, moveInMenu } from './context-menu-keys';

const TYPING_PAUSE_MS = 600;

interface MenuKeysOptions {
  isGrid: boolean;
  onClose: () => void;
  /** Only while a submenu is open. */
  onBack?: () => void;
}

/** The keyboard of a context menu: arrows, Home and End, the first letters of an item, and Tab for leaving. */
export function useMenuKeys({ isGrid, onClose, onBack }: MenuKeysOptions) {
  const typed = useRef({ text: '', at: 0 });

  const findTyped = (event: KeyboardEvent, texts: readonly string[], focused: number) => {
    const { text, at } = typed.current;
    const isContinued = event.timeStamp - at < TYPING_PAUSE_MS;
    typed.current = { text: (isContinued ? text : '') + event.key.toLocaleLowerCase('ru'), at: event.timeStamp };
    return findTypedItem(texts, focused, typed.current.text);
  };

  return (event: KeyboardEvent<HTMLElement>) => {
    // Keys must not reach the shortcuts of the page behind.
    event.stopPropagation();
    // The browser presses the focused item by itself. A held key must not press an item of the next level too.
    if ((event.key === 'Enter' || event.key === ' ') && !event.repeat) return;

    const items = [...event.currentTarget.querySelectorAll<HTMLElement>('[role="menuitem"]:enabled')];
    const focused = items.findIndex((item) => item === document.activeElement);
    const trigger = items[focused]?.matches('[aria-haspopup]') ? items[focused] : undefined;

    if (event.key === 'Tab') onClose();
    else if (event.key === 'ArrowLeft' && onBack) onBack();
    else if (event.key === 'ArrowRight' && trigger) trigger.click();
    else if (isTypedCharacter(event)) {
      const texts = items.map((item) => item.textContent);
      focusMenuItem(items[findTyped(event, texts, focused)]);
    } else {
      const columns = items.map(({ dataset }) => (dataset.number === undefined ? null : Number(dataset.number)));
      const target = moveInMenu(event.key, items.length, focused, isGrid ? columns : undefined);
      if (target === null) return;
      focusMenuItem(items[target]);
    }
    event.preventDefault();
  };
}

function isTypedCharacter(event: KeyboardEvent): boolean {
  return event.key.length === 1 && event.key !== ' ' && !event.ctrlKey && !event.metaKey && !event.altKey;
}
