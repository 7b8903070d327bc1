/**
 * Marks the page while the user taps. The focus then also moves, but a frame around its place would only disturb. The keys
 * that move the focus bring the frame back: no keyboard on a screen has them.
 */
export function watchTouches(): void {
  const mark = (isTouched: boolean) => document.documentElement.toggleAttribute('data-touched', isTouched);
  window.addEventListener('pointerdown', ({ pointerType }) => mark(pointerType === 'touch'), true);
  window.addEventListener('keydown', ({ key }) => /^(Tab|Arrow)/.test(key) && mark(false), true);
}
