import { type ComponentProps, useEffect, useRef } from 'react';
import { Btn } from '../../ui/controls/Btn';

/** Longer than the pause in a double click. */
const PAUSE_MS = 600;

/**
 * A button that signs a device in. A foreign page can ask for quick presses and put this button under the pointer in the
 * middle of them, for example by closing a window in front of this one. So it takes no press right after it has appeared,
 * after a press elsewhere, or after the window has come to the front.
 */
export function SignInBtn(props: ComponentProps<typeof Btn>) {
  const button = useRef<HTMLButtonElement>(null);

  useEffect(() => {
    const guard = ({ target }: Event) => {
      const isPressed = target instanceof Node && button.current?.contains(target);
      if (!isPressed) button.current?.animate({ pointerEvents: ['none', 'none'] }, PAUSE_MS);
    };
    window.addEventListener('focus', guard);
    window.addEventListener('pointerdown', guard, true);
    return () => {
      window.removeEventListener('focus', guard);
      window.removeEventListener('pointerdown', guard, true);
    };
  }, []);

  return <Btn ref={button} data-guarded {...props} />;
}
