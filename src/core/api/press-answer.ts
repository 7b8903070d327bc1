/** Tells whether the user still waits for what a press outside the app has asked for. */

/** The presses and keys on this page, counted as they go down. */
let begun = 0;
/** The last of them that ended as a click. A finger that scrolls does not click. */
let clicked = 0;
let typed = 0;
let calledAway = 0;

for (const sign of ['pointerdown', 'keydown']) window.addEventListener(sign, () => (begun += 1), true);
window.addEventListener('click', () => (clicked = begun), true);
window.addEventListener('input', () => (typed += 1), true);

/** The returned function tells whether the user has typed nothing since. */
export function watchTyping(): () => boolean {
  const typedBefore = typed;
  return () => typed === typedBefore;
}

/** To be called for a press outside the app, which the page does not see. */
export const noteOutsidePress = (): void => void (calledAway += 1);

/** The returned function tells whether the user has neither typed nor pressed since. */
export function watchWaiting(): () => boolean {
  const press = begun;
  const calledBefore = calledAway;
  const hasNotTyped = watchTyping();
  return () => clicked <= press && calledAway === calledBefore && hasNotTyped();
}
