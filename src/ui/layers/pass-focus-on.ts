import { isFocusLost, STAND_IN } from '../hooks/use-page-focus';
import { tabStopsIn } from './use-focus-inside';

/** By then, a part that knows better has moved the focus. */
const PAUSE_MS = 150;

/** What can have the focus itself, but holds other controls, such as a dialog, a panel or a message. And the composer. */
const FRAME = '[tabindex], [data-focus-frame]';

/** Where something was removed: inside `parent`, after `before`. */
interface Gap {
  parent: Element;
  before: Node | null;
}

/**
 * A button may remove itself with its row, or make room for another one. The keyboard would then start anew at the top,
 * and a screen reader would fall silent. So the control that now stands there gets the focus, within the same dialog or
 * panel. Returns a function that ends this.
 */
export function passFocusOn(): () => void {
  let isByKeyboard = true;
  let focused: Element | null = null;
  let gap: Gap | null = null;
  let timer: ReturnType<typeof setTimeout> | undefined;

  const watcher = new MutationObserver((changes) => {
    for (const { type, target, removedNodes, previousSibling } of changes) {
      if (type === 'attributes') returnFocus(target as HTMLButtonElement);
      const lost = gap?.parent ?? focused;
      if (!lost || ![...removedNodes].some((node) => node.contains(lost))) continue;
      gap = { parent: target as Element, before: previousSibling };
      clearTimeout(timer);
      timer = setTimeout(fill, PAUSE_MS);
    }
  });
  const forget = () => {
    clearTimeout(timer);
    watcher.disconnect();
    focused = null;
    gap = null;
  };
  const fill = () => {
    const heir = gap && isFocusLost() ? findHeir(gap) : null;
    // The user may have scrolled on to read something else.
    heir?.focus({ preventScroll: true });
    heir?.setAttribute(STAND_IN, '');
  };

  const watch = (element: Element) => {
    focused = element;
    watcher.observe(element, { attributeFilter: ['disabled'] });
    const frame = element.parentElement?.closest(FRAME);
    for (let parent = element.parentElement; frame && parent; parent = parent.parentElement) {
      watcher.observe(parent, { childList: true });
      if (parent === frame) break;
    }
  };
  const handleFocus = ({ target }: FocusEvent) => {
    forget();
    acceptStandIn();
    if (isByKeyboard && target instanceof Element) watch(target);
  };
  const handleKeyDown = (event: KeyboardEvent) => {
    if (event.key === 'Tab') isByKeyboard = true;
    if (event.key !== 'Enter' || !event.repeat || !isFocusLost()) return;
    // The key that has removed the button is still held. It must not press the stand-in, too.
    event.preventDefault();
    event.stopPropagation();
  };
  const handlePointerDown = () => {
    isByKeyboard = false;
    forget();
  };
  const first = document.querySelector(':focus-visible');
  if (first) watch(first);
  document.addEventListener('focusin', handleFocus);
  document.addEventListener('click', acceptStandIn, true);
  document.addEventListener('input', acceptStandIn, true);
  document.addEventListener('keydown', handleKeyDown, true);
  document.addEventListener('pointerdown', handlePointerDown, true);
  return () => {
    forget();
    document.removeEventListener('focusin', handleFocus);
    document.removeEventListener('click', acceptStandIn, true);
    document.removeEventListener('input', acceptStandIn, true);
    document.removeEventListener('keydown', handleKeyDown, true);
    document.removeEventListener('pointerdown', handlePointerDown, true);
  };
}

/** The user has gone on from the stand-in, has pressed it or writes in it. */
const acceptStandIn = (): void => document.querySelector(`[${STAND_IN}]`)?.removeAttribute(STAND_IN);

/** The button of a question such as "Удалить?" is disabled only after the question has returned the focus to it. */
function returnFocus(button: HTMLButtonElement): void {
  if (!button.disabled && isFocusLost()) button.focus({ preventScroll: true });
}

/** The next control, or the last one before the gap. The closer around the gap, the better. */
function findHeir({ parent, before }: Gap): HTMLElement | null {
  const frame = parent.closest<HTMLElement>(FRAME);
  const edge = before?.isConnected ? before : null;
  const isAfter = (stop: HTMLElement) => {
    const place = (edge ?? parent).compareDocumentPosition(stop);
    return (place & Node.DOCUMENT_POSITION_FOLLOWING) > 0 && !edge?.contains(stop);
  };
  for (let area: Element | null = parent; frame && area; area = area.parentElement) {
    const stops = tabStopsIn(area);
    const heir = stops.find(isAfter) ?? stops.at(-1);
    if (heir) return heir;
    if (area === frame) return frame;
  }
  return null;
}
