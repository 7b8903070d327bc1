import { emitAppEvent } from '../core/events';
import { isNativeApp } from './app-kind';

/**
 * Sends "chat-keyboard" with the keyboard's height after each change. The style variables `--kb-height` and
 * `--keyboard-height` contain the height of the covered part of the page.
 */
export function watchKeyboard(): void {
  if (isNativeApp()) {
    watchShellKeyboard().catch((error: unknown) => console.warn('[keyboard] the layout cannot follow it', error));
  } else {
    watchVisualViewport();
  }
}

async function watchShellKeyboard(): Promise<void> {
  const { Keyboard } = await import('@capacitor/keyboard');
  let keyboardHeight = 0;
  let restingPageHeight = window.innerHeight;
  let page = { width: window.innerWidth, height: window.innerHeight };
  let covered = 0;
  /** Set when the phone was turned while it had shrunk the page: it does the same again, so as much stays covered. */
  let isShrunkAgain = false;

  // Some phones shrink the whole page for the keyboard. The removed part of the page is then not covered.
  const fitLayout = () => {
    const isTurned = window.innerWidth !== page.width;
    if (keyboardHeight === 0) isShrunkAgain = false;
    else if (isTurned) isShrunkAgain ||= restingPageHeight > page.height;
    if (keyboardHeight === 0 || isTurned) restingPageHeight = window.innerHeight;
    page = { width: window.innerWidth, height: window.innerHeight };
    if (!isShrunkAgain) covered = keyboardHeight - (restingPageHeight - page.height);
    setCoveredHeight(covered);
  };
  const follow = (height: number) => {
    if (height === keyboardHeight) return;
    keyboardHeight = height;
    fitLayout();
    emitAppEvent('chat-keyboard', { height });
  };
  window.addEventListener('resize', fitLayout);
  // The first event of each pair comes when the keyboard starts to move, the second has the final height.
  await Keyboard.addListener('keyboardWillShow', (info) => follow(info.keyboardHeight));
  await Keyboard.addListener('keyboardDidShow', (info) => follow(info.keyboardHeight));
  await Keyboard.addListener('keyboardWillHide', () => follow(0));
  await Keyboard.addListener('keyboardDidHide', () => follow(0));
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
