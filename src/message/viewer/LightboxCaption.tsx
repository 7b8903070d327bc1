/*
 * Shows a short caption as plain text and a long one as a button that expands and collapses it.
 * Mouse and keyboard share `toggle`, which leaves presses on links and controls inside the text to
 * them.
 */
import { type SyntheticEvent, useState } from 'react';
import { MessageText } from '../text/MessageText';
import styles from './LightboxCaption.module.css';
import { isLongCaption } from './viewed-item';

/** Parts of the caption that handle presses themselves. */
const OWN_PRESSES = 'a, button, input, textarea, [role="button"], [role="menuitem"]';

/** The caption of the media. A long caption shows two lines, and a press opens it. */
export function LightboxCaption({ caption }: { caption: string }) {
  // Stands before the early return because hooks must run in the same order even when a correction
  // makes a short caption long.
  const [isOpen, setIsOpen] = useState(false);
  if (!isLongCaption(caption)) {
    return (
      <div className={styles.caption}>
        <div key={caption} className={styles.text}>
          <MessageText raw={caption} />
        </div>
      </div>
    );
  }

  const toggle = ({ target, currentTarget }: SyntheticEvent): boolean => {
    // The outer element has the button role and matches the selector too. From plain text,
    // `closest` climbs up to it, but from a link it stops at the link.
    const isOwnPress = (target as Element).closest(OWN_PRESSES) === currentTarget;
    if (isOwnPress) setIsOpen(!isOpen);
    return isOwnPress;
  };
  return (
    <div
      role="button"
      tabIndex={0}
      aria-expanded={isOpen}
      className={styles.caption}
      onClick={toggle}
      onKeyDown={(event) => {
        // The default is prevented only after a toggle. Space would otherwise scroll, while Enter
        // on an inner link must still follow it.
        if ((event.key === 'Enter' || event.key === ' ') && toggle(event)) event.preventDefault();
      }}
    >
      <div key={caption} className={styles.text}>
        <MessageText raw={caption} />
      </div>
      <span className={styles.hint}>{isOpen ? 'Свернуть' : 'Показать полностью'}</span>
    </div>
  );
}
