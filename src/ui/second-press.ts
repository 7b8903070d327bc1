import { latestPress } from '../core/user-acts';

/** Two presses as close as this are a double click or a double tap. */
const DOUBLE_PRESS_MS = 500;

/**
 * Many people press everything twice. To be called when a press has opened or closed something: the second press would
 * reach what has come to lie under it, and open a photo or close a new dialog at once. So an invisible shield takes it.
 */
export function shieldFromSecondPress(): void {
  const press = latestPress();
  const restMs = press?.button === 0 ? press.timeStamp + DOUBLE_PRESS_MS - performance.now() : 0;
  if (!press || restMs <= 0) return;
  const shield = document.createElement('div');
  shield.className = 'press-shield';
  shield.style.left = `${press.clientX}px`;
  shield.style.top = `${press.clientY}px`;
  shield.dataset.inPassing = '';
  shield.dataset.aboveLock = '';
  // A right click is no second press. Its menu opens for what lies below.
  shield.onpointerdown = ({ button }) => void (button !== 0 && shield.remove());
  // The text keeps the focus.
  shield.onmousedown = (event) => event.preventDefault();
  document.body.append(shield);
  setTimeout(() => shield.remove(), restMs);
}
