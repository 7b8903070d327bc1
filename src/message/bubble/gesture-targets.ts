/** Tells what is under a finger or the pointer, for the gestures of a message. */

const TYPED_INTO = 'input, textarea, select, [contenteditable="true"]';

const isInside = (target: EventTarget | null, selector: string): boolean =>
  target instanceof Element && target.closest(selector) !== null;

/**
 * Whether the element has its own gestures, like a link within a text. Buttons and cards do not count, so a message can be
 * held or swiped by them.
 */
export const isInteractiveTarget = (target: EventTarget | null): boolean =>
  isInside(target, `a:not([data-message-action]), ${TYPED_INTO}, [data-row-gesture-block]`);

export const isSelectableTextTarget = (target: EventTarget | null): boolean =>
  isInside(target, '[data-selectable-text]');

/**
 * Whether the element uses sideways movements itself: long lines of code, albums, and the waveform of a voice message.
 */
export const isSideScrollTarget = (target: EventTarget | null): boolean =>
  isInside(target, '[data-code-scroll], [data-side-swipe]');

/** Whether a tap is meant for this element and not for the message around it. */
export const hasOwnTap = (target: EventTarget | null): boolean =>
  isInside(target, `button, a, ${TYPED_INTO}, [data-message-action], [data-media], img, video, canvas`);

/** Whether any text is selected. */
export const hasTextSelection = (): boolean => (window.getSelection()?.toString().trim() ?? '') !== '';
