/*
 * Scrolls each usable control to the middle and asks the page which element lies at its centre. A
 * control is blocked if that is neither the control, something inside it nor part of its label.
 */
import type { Locator } from '@playwright/test';

const CONTROLS = 'a[href], button:enabled, input:enabled, textarea:enabled, [role="group"][tabindex="0"]';

/** The controls inside an element that nobody can press, even after scrolling: outside the window or under another one. */
export const findBlockedControls = (place: Locator): Promise<string[]> =>
  place.evaluate((element, selector) => {
    const describe = (found: Element | null) =>
      found?.getAttribute('aria-label') ||
      found?.getAttribute('title') ||
      found?.textContent?.slice(0, 40) ||
      'nothing';

    /** Scripts can also scroll what users cannot. */
    const undoHiddenScrolling = (control: HTMLElement) => {
      for (let place = control.parentElement; place; place = place.parentElement) {
        const { overflowX, overflowY } = getComputedStyle(place);
        if (overflowY === 'hidden') place.scrollTop = 0;
        if (overflowX === 'hidden') place.scrollLeft = 0;
      }
    };

    return [...element.querySelectorAll<HTMLElement>(selector)].flatMap((control) => {
      const isShown = control.checkVisibility({ checkVisibilityCSS: true, checkOpacity: true });
      // Controls that are hidden, inert or closed to the pointer are not meant to be pressed now,
      // so they don't count as blocked.
      if (!isShown || control.closest('[inert]') || getComputedStyle(control).pointerEvents === 'none') return [];
      control.scrollIntoView({ block: 'center', inline: 'center', behavior: 'instant' });
      undoHiddenScrolling(control);
      const { left, top, width, height } = control.getBoundingClientRect();
      const pressed = document.elementFromPoint(left + width / 2, top + height / 2);
      // Pressing a label also works its control, so a small input under its own label is fine.
      const isReached = control.contains(pressed) || control.closest('label')?.contains(pressed);
      // Names both sides, as in "Send: Menu is there"; a centre outside the window gives
      // "nothing".
      return isReached ? [] : [`${describe(control)}: ${describe(pressed)} is there`];
    });
  }, CONTROLS);
