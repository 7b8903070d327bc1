/** What lies under a finger or pointer, as far as the gestures of a message care. */

const TYPED_INTO = 'input, textarea, select, [contenteditable="true"]';

const isInside = (target: EventTarget | null, selector: string): boolean =>
  target instanceof Element && target.closest(selector) !== null;

/** Something that has gestures of its own. Buttons do not count: a message may be held or swiped by them. */
export const isInteractiveTarget = (target: EventTarget | null): boolean =>
  isInside(target, `a, ${TYPED_INTO}, [data-row-gesture-block]`);

export const isSelectableTextTarget = (target: EventTarget | null): boolean =>
  isInside(target, '[data-selectable-text]');

/** What has a use for sideways moves itself: long lines of code, albums, the sound of a voice message. */
export const isSideScrollTarget = (target: EventTarget | null): boolean =>
  isInside(target, '[data-code-scroll], [data-side-swipe]');

/** Something that a tap is meant for, instead of the message around it. */
export function hasOwnTap(target: EventTarget | null): boolean {
  if (isInside(target, `button, a, ${TYPED_INTO}, [data-message-action], [data-media]`)) return true;
  // The pictures within a text are its emoji.
  return isInside(target, 'img, video, canvas') && !isSelectableTextTarget(target);
}

/** Whether the user has marked any text. */
export const hasTextSelection = (): boolean => (window.getSelection()?.toString().trim() ?? '') !== '';
