/*
 * Turns scrolling and a downward pull into style variables on the scrolling element. Both paths
 * end in the same function, which reads the scroll position and the shared pull distance, writes
 * the variables and updates the compact state. Touch handlers change the pull, and after the
 * finger lifts, animation frames bring it back to 0. The caller must attach the returned scroll
 * handler itself.
 */
import { type RefObject, useEffect, useEffectEvent, useRef, useState } from 'react';

/** From this scroll position the bar shows the name. */
const COMPACT_FROM = 108;
/**
 * Compared with the raw finger distance, not with the damped pull, which is only about 99 at this
 * point.
 */
const OPEN_PICTURE_AT = 210;
const RETURN_MS = 280;
const PRESSED_THINGS = 'button, a, input, textarea, select, [role="button"]';

/**
 * The head of the profile follows the scroll position, and a finger that pulls it down. A long pull opens the picture.
 * The position is written directly into style variables, without rendering.
 */
export function useProfileMotion(scroller: RefObject<HTMLElement | null>, openPicture: (() => void) | undefined) {
  const [isCompact, setIsCompact] = useState(false);
  const pull = useRef(0);
  const frame = useRef(0);
  // The effect depends on this flag, not on the function, so a new function on a later render does
  // not attach the listeners again.
  const canPull = openPicture !== undefined;
  const open = useEffectEvent(() => openPicture?.());

  const apply = () => {
    const element = scroller.current;
    if (!element) return;
    for (const [name, value] of Object.entries(profileMotion(element.scrollTop, pull.current))) {
      element.style.setProperty(name, value);
    }
    setIsCompact(element.scrollTop > COMPACT_FROM && pull.current < 8);
  };
  const applyNow = useEffectEvent(apply);

  useEffect(() => {
    const element = scroller.current;
    if (!element) return;
    applyNow();
    if (!canPull) return;
    let start: { y: number; hasOpened: boolean } | null = null;

    const easeBack = () => {
      const from = pull.current;
      const begin = performance.now();
      const step = (now: number) => {
        const left = Math.max(0, 1 - (now - begin) / RETURN_MS);
        // The cube makes the return fast at first: after 140 ms, half of the time, a pull of 80 is
        // down to 10.
        pull.current = from * left ** 3;
        applyNow();
        if (left > 0) frame.current = requestAnimationFrame(step);
      };
      cancelAnimationFrame(frame.current);
      frame.current = requestAnimationFrame(step);
    };
    const handleStart = ({ touches, target }: TouchEvent) => {
      const isOnControl = target instanceof Element && target.closest(PRESSED_THINGS) !== null;
      const touch = touches.length === 1 && !isOnControl && element.scrollTop <= 1 ? touches[0] : undefined;
      if (touch) cancelAnimationFrame(frame.current);
      start = touch ? { y: touch.clientY, hasOpened: false } : null;
    };
    const handleMove = (event: TouchEvent) => {
      const touch = event.touches[0];
      if (!start || !touch) return;
      const distance = touch.clientY - start.y;
      if (element.scrollTop > 1 || distance <= 0) {
        // Once the content has scrolled, the pull is over until the next touch; moving above the
        // start only sets it to 0.
        if (element.scrollTop > 1) start = null;
        pull.current = 0;
      } else {
        event.preventDefault();
        pull.current = distance ** 0.86;
        if (distance > OPEN_PICTURE_AT && !start.hasOpened) {
          start.hasOpened = true;
          open();
        }
      }
      applyNow();
    };
    const handleEnd = () => {
      start = null;
      if (pull.current > 0) easeBack();
    };

    element.addEventListener('touchstart', handleStart, { passive: true });
    // Must not be passive, or `preventDefault` could not hold back the browser's own scrolling.
    element.addEventListener('touchmove', handleMove, { passive: false });
    element.addEventListener('touchend', handleEnd);
    element.addEventListener('touchcancel', handleEnd);
    return () => {
      cancelAnimationFrame(frame.current);
      element.removeEventListener('touchstart', handleStart);
      element.removeEventListener('touchmove', handleMove);
      element.removeEventListener('touchend', handleEnd);
      element.removeEventListener('touchcancel', handleEnd);
    };
  }, [scroller, canPull]);

  return { isCompact, handleScroll: apply };
}

/** The style of the head for a scroll position and a pull, both in pixels. */
function profileMotion(scrollTop: number, pulled: number): Record<string, string> {
  const progress = Math.min(Math.max(0, scrollTop) / 220, 1);
  const eased = 1 - (1 - progress) ** 2.35;
  // A pull of 130 gives 1 - 0.5 ** 1.55, about 0.66, so the cover grows by 145 px; from 260 on it
  // stays at 220.
  const stretch = 1 - (1 - Math.min(pulled / 260, 1)) ** 1.55;
  const px = (value: number) => `${Math.round(value)}px`;
  return {
    '--profile-cover-expand': px(220 * stretch),
    '--profile-photo-scale': String(1 + 0.18 * stretch + 0.06 * eased),
    '--profile-hero-fade': String(Math.max(0, 1 - 1.15 * stretch) * (1 - 0.88 * eased)),
    '--profile-content-y': px(28 * stretch),
  };
}
