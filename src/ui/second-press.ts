import { useLayoutEffect } from 'react';
import { isRecent } from '../core/is-recent';
import { lastPressAt, latestRelease, wasEnterLast } from '../core/user-acts';

/** After a longer pause, a press is no longer the second one of a double click or a double tap. */
const PAUSE_MS = 400;

/**
 * Many people press everything twice. To be called when a press has opened or closed something: the second press would
 * reach what has come to lie under it, and open a photo or close a new dialog at once. So an invisible shield takes it.
 */
export function shieldFromSecondPress(): void {
  const release = latestRelease();
  if (release?.button !== 0) return;
  document.querySelector('.press-shield')?.remove();
  const shield = document.createElement('div');
  shield.className = 'press-shield';
  shield.style.left = `${release.clientX}px`;
  shield.style.top = `${release.clientY}px`;
  shield.dataset.inPassing = '';
  shield.dataset.aboveLock = '';
  // A right click and the wheel are no second press. They are for what lies below.
  shield.onpointerdown = ({ button }) => void (button !== 0 && shield.remove());
  shield.onwheel = (event) => {
    shield.remove();
    // The browser has sent this turn to the shield. It would get lost, and in some browsers the next ones with it.
    event.preventDefault();
    for (let box = document.elementFromPoint(event.clientX, event.clientY); box; box = box.parentElement) {
      if (getComputedStyle(box).overflowY === 'auto') box.scrollBy(0, event.deltaY);
    }
  };
  // The text keeps the focus.
  shield.onmousedown = (event) => event.preventDefault();
  // A finger can still scroll and hold what lies below. Only its tap ends here.
  shield.ontouchstart = () => void (shield.style.pointerEvents = 'none');
  shield.ontouchend = (event) => void (event.cancelable && event.preventDefault());
  document.body.append(shield);
  // A slow page may change only after this time. The second press then already waits, and comes before the timer.
  setTimeout(() => shield.remove(), release.timeStamp + PAUSE_MS - performance.now());
}

/**
 * For a control whose press changes what lies under it: its row closes up, or the control disappears. The shared controls do
 * this themselves.
 */
export const shielded =
  <Given extends unknown[]>(press: ((...given: Given) => void) | undefined) =>
  (...given: Given): void => {
    shieldFromSecondPress();
    press?.(...given);
  };

/** For dialogs, menus and panels that open over something. */
export function useSecondPressShield(): void {
  useLayoutEffect(() => {
    shieldFromSecondPress();
    return shieldFromSecondPress;
  }, []);
}

/**
 * The same for the keyboard: the Enter that has opened a chat, sent a sticker, or closed what lay over a text must not send what
 * stands half written there. If something `hasClosed` by itself just before Enter was pressed in it, that press is ignored, too.
 */
export function ignoreSecondEnter(field: HTMLTextAreaElement, hasClosed = false): void {
  const { value } = field;
  const openedAt = Date.now();
  const isUnasked = hasClosed && !isRecent(lastPressAt(), PAUSE_MS);
  const handleKeyDown = (event: KeyboardEvent) => {
    const isSecond = event.key === 'Enter' && (isUnasked || wasEnterLast()) && isRecent(openedAt, PAUSE_MS);
    if (!isSecond || field.value !== value) return;
    event.preventDefault();
    event.stopPropagation();
  };
  field.addEventListener('keydown', handleKeyDown, { once: true });
}
