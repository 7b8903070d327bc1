import { Keyboard } from '@capacitor/keyboard';
import { emitAppEvent } from '../../core/events';

/** A page that becomes lower does so for a keyboard that shows within this time. */
const SETTLING_MS = 500;

/** The keyboard of the phone shell. `setCoveredHeight` gets the height of the part of the page that it covers. */
export async function watchShellKeyboard(setCoveredHeight: (height: number) => void): Promise<void> {
  let keyboardHeight = 0;
  let restingPageHeight = window.innerHeight;
  let page = { width: window.innerWidth, height: window.innerHeight };
  let covered = 0;
  /** Set when the phone was turned while it had shrunk the page: it does the same again, so as much stays covered. */
  let isShrunkAgain = false;
  let settling: ReturnType<typeof setTimeout>;
  const settle = () => {
    if (keyboardHeight === 0) restingPageHeight = window.innerHeight;
  };

  // Some phones shrink the whole page for the keyboard, often before they tell of it. The removed part of the page is then
  // not covered.
  const fitLayout = () => {
    const isTurned = window.innerWidth !== page.width;
    if (keyboardHeight === 0) isShrunkAgain = false;
    else if (isTurned) isShrunkAgain ||= restingPageHeight > page.height;
    if (isTurned || window.innerHeight > restingPageHeight) restingPageHeight = window.innerHeight;
    page = { width: window.innerWidth, height: window.innerHeight };
    if (!isShrunkAgain) covered = keyboardHeight - (restingPageHeight - page.height);
    setCoveredHeight(covered);
    clearTimeout(settling);
    settling = setTimeout(settle, SETTLING_MS);
    if (keyboardHeight > 0) showField();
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

/** A long form may have left the field below its visible part. */
const showField = () => requestAnimationFrame(() => document.activeElement?.scrollIntoView({ block: 'nearest' }));
