/**
 * Where the keyboard goes when its control disappears. The first of these gets it:
 *
 * 1. the same button as soon as it is enabled again, or the opener of what has closed;
 * 2. whom a feature has named;
 * 3. after use of the keyboard, what now stands in the gap. This counts within an element that has a `tabindex`, and
 *    within a list that says `data-focus-frame`;
 * 4. the title around the gap, or after a press of the mouse the open chat around it, where the user may write on.
 *
 * What is pressed in passing does not take the focus at all. What lies over the app says `data-keeps-focus`, and the list of
 * chats beside an open chat `data-keeps-focus="menu"`: there, this holds only for a press that opens a menu.
 *
 * A feature never moves a lost focus itself. It calls `nameHeir`. What opens over something says `useReturningFocus`, a
 * dialog `useFocusInside`, a page `usePageFocus`.
 */

import { isKeyboardInUse } from '../../core/user-acts';
import { ignoreSecondEnter } from '../second-press';
import { keepTabInside, tabStopsIn } from './tab-stops';

type Heir = Element | null | undefined;

/** A control and where it stands. When the control is removed, the browser leaves the range in the gap. */
interface Place {
  control: Element;
  gap: Range;
  /** Whether it was pressed, and not chosen by keyboard. It then has the focus by chance. */
  isFromMouse: boolean;
  /** The user has gone on, by a press beside all controls. */
  isLeft?: true;
}

/** The control that has the focus, or had it last. */
let last: Place | null = null;
/** Only one for all controls, because the browser moves every range with every change of the page. */
let lastGap: Range | undefined;
let button: HTMLButtonElement | null = null;
let named: (() => Heir)[] = [];
let frame = 0;
/** What has got the focus without the user's doing. */
let given: Heir;
/** Whether that only stands near the lost control. Whom a feature names a moment later may take over. */
let isStandIn = false;

/** Where the focus was when a dialog, menu or panel opened. */
const origins = new WeakMap<Element, Place | null>();
/** What keeps the focus inside, with the top one last. */
const keepers: HTMLElement[] = [];

/** To be called once, before the page is drawn. */
export function keepFocus(): void {
  document.addEventListener('focusin', ({ target }) => remember(target as Element), true);
  document.addEventListener('focusout', handleFocusOut, true);
  document.addEventListener('keydown', handleKeyDown, true);
  document.addEventListener('pointerdown', handlePointerDown, true);
  document.addEventListener('mousedown', (event) => keepsFocus(event) && event.preventDefault(), true);
  // Not every browser tells when it removes an element with the focus.
  const watcher = new MutationObserver(() => isLost() && plan());
  watcher.observe(document, { subtree: true, childList: true, attributeFilter: ['disabled'] });
}

/**
 * Names who gets the focus if the present change of the page takes it from its control. To be called where the change is
 * made, or in a layout effect or its cleanup. `heir` is read when the page has changed.
 */
export function nameHeir(heir: () => Heir): void {
  named.push(heir);
  plan();
}

/** Whether no control has the focus. A title has no use for keys, and gets the focus only from the app. */
export const isFocusLost = (): boolean => isLost() || document.activeElement?.matches('h2, h3') === true;

/** Whether the focus is where it is because of a press of the mouse or the screen. */
export function isFocusFromMouse(): boolean {
  const { activeElement } = document;
  return activeElement?.matches(GROUND) === true || (last?.control === activeElement && last?.isFromMouse === true);
}

/** The title of a page, ready for the focus. Screen readers read it, and Tab continues from there. */
export function titleOf(page: Element): HTMLElement {
  const title = page.querySelector<HTMLElement>('h2, h3') ?? (page as HTMLElement);
  title.tabIndex = -1;
  return title;
}

/** The title of the page or pane that an element stands in. */
export function titleAround(element: Node): Heir {
  let area = element instanceof Element ? element : null;
  while (area && !area.querySelector('h2')) area = area.parentElement;
  return area && titleOf(area);
}

/** What was probably pressed. A page may have loaded for so long that the focus has moved since. */
export const lastButton = (): HTMLButtonElement | null => button;

/** For something that is about to open. */
export const readPlace = (): Place | null => last && { ...last, gap: last.gap.cloneRange() };

/** Remembers from where an element was opened. Returns a function for the moment before it closes. */
export function noteOpening(element: Element, origin: Place | null): () => void {
  origins.set(element, origin);
  return () => {
    const isInside = last && (last.control === element || element.contains(last.gap.startContainer));
    if (isInside) last = origins.get(element) ?? null;
    plan();
  };
}

/**
 * For a press beside a dialog or menu, which may close it. If the open chat lies there, the user goes on in the chat. Whoever
 * has also come from there returns to the same control.
 */
export function goOnBelow(layer: Element, { clientX, clientY }: MouseEvent): void {
  const origin = last && (originOf(last) ?? last);
  if (origin && groundAround(origin.control)) return;
  const below = document.elementsFromPoint(clientX, clientY).find((one) => !layer.contains(one));
  const ground = below && groundAround(below);
  if (ground) remember(ground);
}

/** For what opens below a dialog or the lock: it gets the focus when that closes. */
export function goOnAfterwards(control: Element): void {
  const keeper = topKeeper();
  const gap = new Range();
  gap.selectNode(control);
  if (keeper) origins.set(keeper, { control, gap, isFromMouse: false });
}

/** Keeps the focus from everything below an element. Returns a function that ends this. */
export function keepInside(element: HTMLElement): () => void {
  keepers.push(element);
  return () => void keepers.splice(keepers.indexOf(element), 1);
}

const isLost = (): boolean => !document.activeElement || document.activeElement.matches(`body, :disabled, ${GROUND}`);

const topKeeper = () => keepers.findLast((keeper) => !keeper.closest('[inert]'));

function remember(control: Element): void {
  // The user is not there: the clipboard needs a field for a moment, perhaps while the focus returns from a menu.
  if (control.getAttribute('aria-hidden') === 'true') return;
  lastGap ??= new Range();
  lastGap.selectNode(control);
  last = { control, gap: lastGap, isFromMouse: !isKeyboardInUse() };
  if (control instanceof HTMLButtonElement) button = control;
}

function handleFocusOut({ target }: FocusEvent): void {
  // By then, the page has changed.
  queueMicrotask(() => {
    if (!isLost()) return;
    if (last?.control === target && isUsable(last.control)) last = { ...last, isLeft: true };
    plan();
  });
}

function handlePointerDown(event: PointerEvent): void {
  given = null;
  if (!last) return;
  const isSame = keepsFocus(event) || last.control.contains(event.target as Node);
  const ground = groundAround(event.target as Node);
  if (isSame) last = { ...last, isFromMouse: !isKeyboardInUse() };
  // The browser does not tell of a focus that stays.
  else if (ground && ground === document.activeElement) remember(ground);
  else if (isLost()) last = { ...last, isLeft: true };
}

/**
 * Whether the mouse or a finger presses something only in passing. The user then goes on where they were. Screen readers go on
 * from what they have pressed.
 */
function keepsFocus({ target, button, ctrlKey }: MouseEvent): boolean {
  const place = (target as Element).closest<HTMLElement>('[data-keeps-focus]');
  return place !== null && !isKeyboardInUse() && (button === 2 || ctrlKey || place.dataset.keepsFocus !== 'menu');
}

function handleKeyDown(event: KeyboardEvent): void {
  // Keys may already be waiting when the page changes.
  if (frame) settle();
  if (!event.repeat) given = null;
  else if (event.key === 'Enter' && (isLost() || document.activeElement === given)) {
    // The key that has removed a button is still held. It must not press the next one, too.
    event.preventDefault();
    event.stopPropagation();
  }
  if (event.key !== 'Tab') return;
  if (isLost()) topKeeper()?.focus({ preventScroll: true });
  const keeper = keepers.findLast((one) => one.contains(document.activeElement));
  if (keeper) keepTabInside(event, keeper);
}

/** Waits for the next frame, because the page may change in several steps. */
function plan(): void {
  frame ||= requestAnimationFrame(settle);
}

function settle(): void {
  cancelAnimationFrame(frame);
  frame = 0;
  const heirs = named;
  named = [];
  const giveToNamed = () => heirs.some((heir) => giveSoon(heir()));
  // The browser takes the focus from a hidden control only after this frame.
  const { activeElement } = document;
  if (activeElement && !isLost() && isUsable(activeElement)) {
    if (isStandIn && activeElement === given) isStandIn = !giveToNamed();
    return;
  }
  isStandIn = false;
  last = lastingOrigin(last);
  const missing = last?.isLeft ? null : last;
  const isOnGround = missing?.control.matches(GROUND) === true;
  if (missing && !isOnGround && isUsable(missing.control) && give(missing.control)) {
    if (last) last.isFromMouse = missing.isFromMouse;
    return;
  }
  if (giveToNamed() || !missing) return;
  if (isOnGround || !isKeyboardInUse()) {
    // The ground takes over the range that all controls share.
    const place = { ...missing, gap: missing.gap.cloneRange() };
    give(groundAround(place.control.isConnected ? place.control : place.gap.startContainer));
    last = place;
    return;
  }
  if (isDisabled(missing.control)) return;
  isStandIn = giveSoon(findBeside(missing.gap)) || give(titleAround(missing.gap.startContainer));
}

/**
 * Firefox tells screen readers of the caret only after the focus. They would go on from the gap, where it still stands. Without
 * a caret, they go on from the focus. In a note it stays: Firefox gives a text no new one, and what the user writes there would
 * be lost.
 */
function removeLateCaret(control: Element): void {
  const caret = 'mozInnerScreenX' in globalThis ? getSelection() : null;
  const place = caret?.anchorNode;
  if (!place || !caret.isCollapsed || control.contains(place)) return;
  const element = place instanceof HTMLElement ? place : place.parentElement;
  if (!element?.isContentEditable) caret.removeAllRanges();
}

/** Returns whether the heir has the focus now. */
function give(heir: Heir): boolean {
  if (!heir?.isConnected) return false;
  const keeper = topKeeper();
  // Not `ariaModal`, which Firefox 115 lacks.
  const isModal = keeper?.hasAttribute('aria-modal') === true;
  const isBelow = isModal && keeper.compareDocumentPosition(heir) & Node.DOCUMENT_POSITION_PRECEDING;
  const control = isBelow ? keeper : (heir as HTMLElement);
  removeLateCaret(control);
  // The user may have scrolled on to read something else.
  control.focus({ preventScroll: true });
  given = document.activeElement;
  if (given instanceof HTMLTextAreaElement) ignoreSecondEnter(given, true);
  return given === control;
}

/** The same, but an heir that is still disabled gets the focus as soon as it is enabled. */
function giveSoon(heir: Heir): boolean {
  if (give(heir)) return true;
  if (!heir || !isDisabled(heir)) return false;
  remember(heir);
  (document.activeElement as HTMLElement | null)?.blur(); // Otherwise a stand-in would keep it.
  return true;
}

const isDisabled = (control: Element): boolean => control.isConnected && control.matches(':disabled');

/** A dialog may have been opened from a menu or another dialog that is closed by now. */
function lastingOrigin(place: Place | null): Place | null {
  const origin = place && !place.control.isConnected ? originOf(place) : undefined;
  return origin === undefined ? place : lastingOrigin(origin);
}

/** Where the dialog, menu or panel around a control was opened from. Undefined outside of them. */
export function originOf({ control }: { control: Element | null }): Place | null | undefined {
  for (let element = control; element; element = element.parentElement) {
    if (origins.has(element)) return origins.get(element);
  }
  return undefined;
}

/** The next control, or else the last one before the gap. The closer around the gap, the better. */
function findBeside(gap: Range): Heir {
  const parent = gap.startContainer as Element;
  const frame = parent.closest(FRAME);
  const instead = parent.childNodes[gap.startOffset];
  // A button may have made room for another one that is still disabled.
  if (frame && instead instanceof Element && isDisabled(instead)) return instead;
  for (let area: Element | null = frame && parent; area; area = area.parentElement) {
    const stops = tabStopsIn(area);
    const end = stops.at(-1);
    const next =
      stops.find((stop) => gap.comparePoint(stop, 0) > 0) ?? stops.find((stop) => stop.contains(end ?? null));
    if (next || area === frame) return next ?? frame;
  }
  return null;
}

/**
 * The open chat and its messages. They have the focus when the user has pressed a text or an empty place there, or a button
 * that is gone, and pass on what the user writes. As they are no controls, the focus still counts as lost.
 */
const GROUND = '[data-focus-ground]';
const FRAME = `[tabindex]:not(${GROUND}), [data-focus-frame]`;

const groundAround = (place: Node): Heir =>
  (place instanceof Element ? place : place.parentElement)?.closest<HTMLElement>(GROUND);

const isUsable = (control: Element): boolean =>
  control.isConnected && !control.matches(':disabled, [inert] *') && control.getClientRects().length > 0;
