const GUARDED = '[data-guarded]';
const PAUSE_MS = 400;

/**
 * A guarded button takes no press in its first moment (see base.css). An older one can come under the finger too: when a
 * press removes a row, the next row moves up. So after a press on a guarded button, all of them wait again.
 */
export function guardMovedButtons(): void {
  const handleClick = ({ target }: MouseEvent) => {
    if (!(target instanceof Element && target.closest(GUARDED))) return;
    for (const button of document.querySelectorAll(GUARDED)) {
      button.animate({ pointerEvents: ['none', 'none'] }, PAUSE_MS);
    }
  };
  document.addEventListener('click', handleClick, true);
}
