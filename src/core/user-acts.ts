/**
 * What the user is doing now. No other file listens to the whole page in order to guess it.
 *
 * 1. A press that opens something begins an opening, and there is only one at a time (`opening.ts`).
 * 2. It ends when the user presses elsewhere, types into a field, presses Escape or opens something else. A late answer
 *    then changes nothing and says nothing.
 * 3. Whoever presses the same control again waits for the same opening, and the first answer counts.
 *
 * Keys belong to what has the focus, and the browser knows it. What that means in the open chat, `use-composer-focus.ts`
 * says.
 */

import { isByPointer } from './is-by-pointer';
import { endOpening, noteClick, notePress } from './opening';

const MOVING_KEYS = /^(Tab|Arrow(Up|Down|Left|Right)|Home|End|F10|ContextMenu)$/;
const CONTROLS = 'a, button, [tabindex]';
/**
 * The lock and notices come by themselves. Whoever presses them away has not gone on to something else. Nor has who presses
 * the same place twice.
 */
export const isInPassing = (target: Element): boolean => target.closest('[data-in-passing]') !== null;

let isByKey = true;
let isByEnter = false;
let pressedAt = 0;
let release: PointerEvent | null = null;
let isSpent = false;

/** The end of the last press of the mouse or the screen. Null while the next one lasts. */
export const latestRelease = (): PointerEvent | null => release;

/**
 * For a press that has acted before its end, because it was held or moved. The browser still sends a click, and a touch screen
 * asks for a menu. Neither is meant, so nobody gets them.
 */
export const spendPress = (): void => void (isSpent = true);

/** Whether a press comes from a screen reader, through a simulated mouse. It presses a control and no place. */
export const isSimulated = ({ pointerType, pressure }: PointerEvent): boolean =>
  pointerType === 'mouse' && pressure === 0;

/**
 * Whether the user last moved by keyboard, and not by the mouse or the screen. Letters, Enter and Escape say nothing about
 * it: everybody uses them.
 */
export const isKeyboardInUse = (): boolean => isByKey;

/** Whether the last press was Enter, and not another key, the mouse or the screen. The present press counts when it ends. */
export const wasEnterLast = (): boolean => isByEnter;

/** When the user last pressed a key, the mouse or the screen. */
export const lastPressAt = (): number => pressedAt;

/** Whether the user has pressed the mouse, and no key since. */
export const wasMouseLast = (): boolean => document.documentElement.dataset.byPointer === 'mouse';

/** For an Enter that nobody got. The next one is then no second press. */
export const forgetEnter = (): void => void (isByEnter = false);

/** Follows the user from now on. To be called once on every page, before the first rendering. */
export function watchUser(): void {
  listen('pointerdown', (event) => {
    pressedAt = Date.now();
    release = null;
    isSpent = false;
    isByEnter = false;
    if (isSimulated(event)) return;
    isByKey = false;
    document.documentElement.dataset.byPointer = event.pointerType;
  });
  listen('pointerup', (event) => void (release = event));
  listen('keydown', ({ key }) => {
    pressedAt = Date.now();
    if (MOVING_KEYS.test(key)) isByKey = true;
    if (key !== 'Enter') isByEnter = false;
    // The menu key also asks for a menu.
    if (release) isSpent = false;
    showFocus(key);
    if (key === 'Escape') endOpening();
  });
  listen('keyup', ({ key }) => void (isByEnter ||= key === 'Enter'));
  const tell = (note: (control: Element) => void) => {
    return ({ target }: Event) => {
      if (target instanceof Element && !isInPassing(target)) note(target.closest(CONTROLS) ?? target);
    };
  };
  for (const sign of ['pointerdown', 'keydown'] as const) listen(sign, tell(notePress));
  for (const sign of ['click', 'contextmenu'] as const) {
    listen(sign, tell(noteClick));
    listen(sign, dropSpent);
  }
  listen('input', tell(endOpening));
}

function dropSpent(event: MouseEvent): void {
  const isClick = event.type === 'click';
  // Keys and voice control press anew.
  if (!isSpent || (isClick && !isByPointer({ nativeEvent: event }))) return;
  event.preventDefault();
  event.stopImmediatePropagation();
  if (isClick) isSpent = false;
}

/** The window comes first. A dialog may keep its keys from all others. */
const listen = <Sign extends keyof WindowEventMap>(sign: Sign, listener: (event: WindowEventMap[Sign]) => void) =>
  window.addEventListener(sign, listener, true);

/**
 * While the user moves by the mouse or the screen, the page is marked. The focus then also moves, but a frame around its place
 * would only disturb. The next key brings the frame back, for any key may move the focus: Enter opens a dialog, and a letter
 * leads to an item of a menu. Escape only leads back. After a tap, letters come from a keyboard on the screen.
 */
function showFocus(key: string): void {
  const { dataset } = document.documentElement;
  if (MOVING_KEYS.test(key) || (dataset.byPointer === 'mouse' && key !== 'Escape')) delete dataset.byPointer;
}
