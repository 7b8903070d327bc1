/*
 * Draws what `useShownCode` reports; only the countdown comes from here. An error does not remove
 * a code that is already there: both are shown, but the remaining time gives way to the error. A
 * new code is offered after an error or when the countdown reaches zero.
 */
import { copyTextToClipboard } from '../../platform/browser/clipboard';
import { Btn } from '../../ui/controls/Btn';
import { TCIcon } from '../../ui/look/TCIcon';
import { formatPairingCode } from './pairing-code';
import { QrCode } from './QrCode';
import { useSecondsLeft } from '../use-seconds-left';
import type { ShownCode } from './use-shown-code';
import styles from './Qr.module.css';

interface ShownCodeViewProps extends ShownCode {
  hint: string;
  renew: () => void;
}

/** Shows a sign-in code that the user can scan or type on another device. */
export function ShownCodeView({ session, error, hint, renew }: ShownCodeViewProps) {
  // Without a session the end is 0, a time long past. Both uses below test `session` first, so
  // this never shows as an expired code.
  const secondsLeft = useSecondsLeft(session?.expiresAt ?? 0);
  // The dashes are copied too; `normalizePairingCode` removes them on entry.
  const code = formatPairingCode(session?.pairingCode);
  return (
    <>
      {session ? (
        <QrCode value={session.qrValue} size={244} />
      ) : (
        <div className={styles.placeholder}>{!error && 'Создаём код...'}</div>
      )}
      {session && (
        <button
          type="button"
          title="Копировать код"
          className={styles.pairingCode}
          onClick={() => void copyTextToClipboard(code)}
        >
          <span>{code}</span>
          <TCIcon name="clipboard" size={18} />
        </button>
      )}
      <p className={styles.hint}>{hint}</p>
      {session && !error && <p className={styles.hint}>{`Действует ещё ${secondsLeft} сек.`}</p>}
      {error && (
        <p role="alert" className={styles.error}>
          {error}
        </p>
      )}
      {(error || (session && secondsLeft === 0)) && <Btn onClick={renew}>Новый код</Btn>}
    </>
  );
}
