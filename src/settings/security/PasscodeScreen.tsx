/*
 * Covers the app with a modal dialog that has a cancel button and shows whatever children it is
 * given. Dismissing the dialog and pressing the button both end in `onClose`, and the caller
 * decides what that means.
 */
import { type ReactNode, useEffect, useRef } from 'react';
import { setNativeSecureScreen } from '../../platform/browser/screen-mode';
import { IconBtn } from '../../ui/controls/IconBtn';
import { Layer } from '../../ui/layers/Layer';
import { useFocusInside } from '../../ui/layers/use-focus-inside';
import { useModalDismiss } from '../../ui/layers/use-modal-dismiss';
import security from './Security.module.css';

interface PasscodeScreenProps {
  onClose: () => void;
  children: ReactNode;
}

/** A full-screen keypad. The phone keeps it out of screenshots. */
export function PasscodeScreen({ onClose, children }: PasscodeScreenProps) {
  // Both hooks work on this element. Its `tabIndex` of -1 lets code focus it while the Tab key
  // skips it.
  const screen = useRef<HTMLDivElement>(null);
  useModalDismiss(screen, onClose);
  useFocusInside(screen);

  // Protection lasts exactly as long as the screen is mounted. Both calls must use the same name.
  useEffect(() => {
    void setNativeSecureScreen(true, 'passcode-setup');
    return () => void setNativeSecureScreen(false, 'passcode-setup');
  }, []);

  return (
    <Layer>
      <div
        ref={screen}
        role="dialog"
        aria-modal="true"
        aria-label="Код-пароль"
        tabIndex={-1}
        className={security.setup}
      >
        <IconBtn icon="close" title="Отмена" className={security.cancel} onClick={onClose} />
        {children}
      </div>
    </Layer>
  );
}
