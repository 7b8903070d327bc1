/*
 * Offers sign-in through a redirect or by QR code. Two flags of local state drive it: one swaps
 * the whole screen for the QR view, the other holds the sign-in button while the redirect starts.
 */
import { useState } from 'react';
import { DOCUMENTS_ORIGIN } from '../config';
import { openExternalUrl } from '../platform/browser/external-links';
import { isStorageBlocked } from '../platform/browser/local-storage';
import { Btn } from '../ui/controls/Btn';
import { late, Nothing } from '../ui/layers/late';
import { redirectToSso } from './auth-api';
import { GateFrame } from './GateFrame';
import styles from './AuthGateScreen.module.css';

/**
 * How long the sign-in button stays disabled after a press.
 */
const OPENING_MS = 4000;

/**
 * The import runs on demand, so the QR code view is not part of this module's own load.
 */
const QrLogin = late(() => import('./qr/QrLogin').then((module) => module.QrLogin), Nothing);

/** The screen for signing in, with the two ways to do so. */
export function AuthGateScreen() {
  const [isQrOpen, setIsQrOpen] = useState(false);
  const [isOpening, setIsOpening] = useState(false);

  // This return must stay below the useState calls, since React needs the same hooks in each
  // render.
  if (isQrOpen) {
    return (
      <GateFrame>
        <QrLogin onBack={() => setIsQrOpen(false)} />
      </GateFrame>
    );
  }

  const handleSignIn = () => {
    setIsOpening(true);
    // The timer does not wait for the redirect's result. If the page is still here after four
    // seconds, the button works again.
    setTimeout(() => setIsOpening(false), OPENING_MS);
    void redirectToSso();
  };
  return (
    <GateFrame hasLogo>
      <p className={styles.text}>
        {isStorageBlocked()
          ? 'Войти не получится, пока браузер блокирует cookie этого сайта'
          : 'Нужно войти в аккаунт, чтобы продолжить'}
      </p>
      <Btn className={styles.wide} disabled={isOpening} onClick={handleSignIn}>
        {isOpening ? 'Открываем...' : 'Войти'}
      </Btn>
      <Btn variant="soft" icon="qr" className={styles.wide} onClick={() => setIsQrOpen(true)}>
        Войти по QR-коду
      </Btn>
      <p className={styles.terms}>
        Продолжая, вы соглашаетесь с{' '}
        <a
          href={`${DOCUMENTS_ORIGIN}/`}
          onClick={(event) => {
            // Stops the link's own navigation, so the address opens once, through openExternalUrl.
            event.preventDefault();
            void openExternalUrl(`${DOCUMENTS_ORIGIN}/`);
          }}
        >
          документами
        </a>
      </p>
    </GateFrame>
  );
}
