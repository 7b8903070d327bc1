import { emitAppEvent } from '../../core/events';
import { isNativeApp } from '../app-kind';

/**
 * Sends "chat-keyboard" with the keyboard's height after each change. The style variables `--kb-height` and
 * `--keyboard-height` contain the height of the covered part of the page.
 */
export function watchKeyboard(): void {
  if (isNativeApp()) {
    import('../phone/shell-keyboard')
      .then(({ watchShellKeyboard }) => watchShellKeyboard(setCoveredHeight))
      .catch((error: unknown) => console.warn('[keyboard] the layout cannot follow it', error));
  } else {
    watchVisualViewport();
  }
}

function watchVisualViewport(): void {
  const viewport = window.visualViewport;
  if (!viewport) return;
  let height = 0;
  const follow = () => {
    // A zoomed page shows less of itself even without a keyboard.
    const covered = viewport.scale > 1 ? 0 : Math.max(0, window.innerHeight - viewport.height - viewport.offsetTop);
    const next = Math.round(covered);
    if (next === height) return;
    height = next;
    setCoveredHeight(height);
    emitAppEvent('chat-keyboard', { height });
  };
  viewport.addEventListener('resize', follow);
  viewport.addEventListener('scroll', follow);
}

function setCoveredHeight(height: number): void {
  const { style } = document.documentElement;
  for (const name of ['--kb-height', '--keyboard-height']) style.setProperty(name, `${Math.max(0, height)}px`);
}
