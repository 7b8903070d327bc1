/*
 * Two sources, the camera and the text field, lead into one `check`, which hands the trimmed text
 * to the owner and shows a failure at the field. A check stops the camera, and nothing here starts
 * it again by itself: after a failure the user presses the button or submits typed text.
 */
import { type FormEvent, useRef, useState } from 'react';
import { messageOf } from '../../core/api/api-errors';
import { isNativeApp } from '../../platform/app-kind';
import { openAppPermissionSettings } from '../../platform/browser/permissions';
import { Btn } from '../../ui/controls/Btn';
import { Input } from '../../ui/controls/Input';
import { describeCameraStatus } from '../scanner/camera-status';
import { type CameraStatus, useScannerCamera } from '../scanner/use-scanner-camera';
import styles from './QrScannerView.module.css';

interface QrScannerViewProps {
  /** The text below the picture. */
  hint: string;
  /** Receives the scanned or typed text. If this fails, the error is shown and the user can try again. */
  onDetected: (text: string) => Promise<void>;
}

/** Reads a QR code with the camera, or a typed link or code. */
export function QrScannerView({ hint, onDetected }: QrScannerViewProps) {
  const [typed, setTyped] = useState('');
  const [isBusy, setIsBusy] = useState(false);
  const [error, setError] = useState('');
  // A ref changes at once, but `isBusy` only with the next render. Without it, two detections in
  // quick succession could both pass the test in `check` and call `onDetected` twice.
  const isChecking = useRef(false);
  // `check` is declared below and itself uses `camera`. The arrow function reads it only when a
  // code is found, after this render has assigned it.
  const camera = useScannerCamera({ formats: ['QRCode'], pauseMs: 180, onDetected: (text) => void check(text) });

  const check = async (text: string) => {
    if (isChecking.current || !text.trim()) return;
    isChecking.current = true;
    setIsBusy(true);
    setError('');
    camera.stop();
    try {
      await onDetected(text.trim());
    } catch (failure) {
      setError(messageOf(failure, 'Не удалось проверить код'));
    } finally {
      // Also runs after success, so an owner that keeps this view open can receive another code.
      isChecking.current = false;
      setIsBusy(false);
    }
  };
  const handleSubmit = (event: FormEvent) => {
    event.preventDefault();
    void check(typed);
  };
  const handleRestart = () => {
    setError('');
    camera.start();
  };

  const status = isBusy ? 'Проверяем код...' : describeCameraStatus(camera.status, 'Открываем камеру...');
  return (
    <div className={styles.scanner}>
      <div className={styles.view}>
        <video ref={camera.video} muted autoPlay playsInline className={styles.video} />
        {status ? <p className={styles.status}>{status}</p> : <div className={styles.frame} />}
      </div>
      <p className={styles.hint}>{hint}</p>
      <form className={styles.form} onSubmit={handleSubmit}>
        <Input
          aria-label="Ссылка или код"
          placeholder="Ссылка или код"
          autoCapitalize="characters"
          autoCorrect="off"
          autoComplete="off"
          spellCheck={false}
          value={typed}
          error={error}
          onChange={(event) => setTyped(event.target.value)}
        />
        <Btn type="submit" variant="soft" disabled={isBusy || !typed.trim()}>
          Проверить
        </Btn>
      </form>
      {!isBusy && <RestartButton status={camera.status} onRestart={handleRestart} />}
    </div>
  );
}

/**
 * Nothing is offered while the camera starts or runs. After a refusal the native app leads to its
 * settings, while a browser gets the retry button, as do the remaining states.
 */
function RestartButton({ status, onRestart }: { status: CameraStatus; onRestart: () => void }) {
  if (status === 'starting' || status === 'active') return null;
  if (status === 'denied' && isNativeApp()) {
    return <Btn onClick={() => void openAppPermissionSettings()}>Настройки</Btn>;
  }
  return <Btn onClick={onRestart}>Повторить</Btn>;
}
