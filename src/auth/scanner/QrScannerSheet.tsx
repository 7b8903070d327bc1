/*
 * Camera frames and chosen pictures end in the same `handleDetected`, which stops the camera and
 * gives the text to `outcome`. The result, error and notice in the panel come from there. The
 * camera's current track links the other hooks to it: the torch and the camera count both follow
 * it. After a result, scanning goes on only through `handleScanAgain`.
 */
import { type ChangeEvent, useEffect, useRef, useState } from 'react';
import { listCameras } from '../../platform/browser/camera';
import { cn } from '../../ui/cn';
import { IconBtn } from '../../ui/controls/IconBtn';
import { Layer } from '../../ui/layers/Layer';
import { type BarcodeFormats, decodeBarcodeImage } from './barcode-reader';
import { describeCameraStatus } from './camera-status';
import { ScanResultCard } from './ScanResultCard';
import { useScannerCamera } from './use-scanner-camera';
import { useScanResult } from './use-scan-result';
import { useSheetFrame } from './use-sheet-frame';
import { useTorch } from './use-torch';
import styles from './QrScannerSheet.module.css';

/**
 * Wider than the sign-in scanner, which asks for QR codes alone.
 */
const FORMATS: BarcodeFormats = ['QRCode', 'DataMatrix', 'Aztec', 'Code128', 'Code39', 'EAN13', 'UPCA'];

/** Reads QR codes and barcodes with the camera or from a picture. Load this on demand, because the reader is large. */
export function QrScannerSheet({ onClose }: { onClose: () => void }) {
  const sheet = useRef<HTMLDivElement>(null);
  const fileInput = useRef<HTMLInputElement>(null);
  const swipe = useSheetFrame(sheet, onClose);
  const outcome = useScanResult();
  const [isReadingFile, setIsReadingFile] = useState(false);
  const [isFlipping, setIsFlipping] = useState(false);

  // Stopping comes first, so that the camera does not go on looking for codes while this text is
  // handled. `camera` is declared below, which works because this function runs only after the
  // render has assigned it.
  const handleDetected = (text: string) => {
    camera.stop();
    void outcome.show(text);
  };
  const camera = useScannerCamera({ formats: FORMATS, pauseMs: 110, onDetected: handleDetected });
  const torch = useTorch(camera.track);
  const hasSeveralCameras = useSeveralCameras(camera.track);

  const handleFile = async ({ target }: ChangeEvent<HTMLInputElement>) => {
    // Take the file before the next line: clearing `value` empties the list of files too.
    const file = target.files?.[0];
    target.value = ''; // Allows the user to choose the same picture again.
    if (!file) return;
    setIsReadingFile(true);
    try {
      // A picture without a readable code throws before `handleDetected` is called, so the failure
      // itself does not stop the camera.
      handleDetected(await decodeBarcodeImage(file));
    } catch {
      outcome.fail('Не удалось распознать код на изображении. Попробуйте другое фото.');
    } finally {
      setIsReadingFile(false);
    }
  };
  const handleFlip = async () => {
    setIsFlipping(true);
    await camera.flip();
    setIsFlipping(false);
  };
  // Undoes both steps of `handleDetected`: the old outcome goes away, and the stopped camera
  // starts again.
  const handleScanAgain = () => {
    outcome.clear();
    camera.start();
  };

  const { result, error, notice } = outcome;
  // Two kinds of work count as busy: handling a text in `outcome`, and decoding a picture before
  // there is a text. The close button is disabled during both.
  const isBusy = outcome.isBusy || isReadingFile;
  // An error is left out on purpose of the state: after a failed picture `result` is still empty,
  // so the camera controls and the picture button stay usable beside the message.
  const isLooking = !result && !isBusy;
  // The text for a flip takes precedence over the camera's own status while the change runs.
  const status = isFlipping ? 'Переключаем камеру…' : describeCameraStatus(camera.status, 'Открываем камеру…');
  return (
    <Layer isDark>
      <div
        ref={sheet}
        role="dialog"
        aria-modal="true"
        aria-label="Сканер QR-кодов"
        tabIndex={-1}
        className={cn(styles.sheet, result && styles.hasResult)}
        {...swipe}
      >
        <header className={styles.bar}>
          <IconBtn icon="close" aria-label="Закрыть сканер" disabled={isBusy} onClick={onClose} />
          <h2>QR Сканер</h2>
          <IconBtn
            icon="image"
            title="Сканировать из файла или изображения"
            aria-label="Сканировать из файла"
            disabled={!isLooking || camera.status === 'unreadable'}
            onClick={() => fileInput.current?.click()}
          />
          <input ref={fileInput} hidden type="file" accept="image/*" onChange={(event) => void handleFile(event)} />
        </header>

        <div className={styles.stage}>
          <video ref={camera.video} muted autoPlay playsInline className={cn(camera.isFront && styles.mirrored)} />
          {isBusy && <p className={styles.status}>Обработка…</p>}
          {isLooking && status && <p className={styles.status}>{status}</p>}
          {isLooking && camera.status === 'active' && (
            <div className={styles.controls}>
              <IconBtn
                icon="torch"
                aria-label={torch.isOn ? 'Выключить фонарик' : 'Включить фонарик'}
                aria-pressed={torch.isOn}
                onClick={() => void torch.toggle()}
              />
              {hasSeveralCameras && (
                <IconBtn
                  icon="camera-switch"
                  title="Переключить камеру (фронт/тыл)"
                  disabled={isFlipping}
                  onClick={() => void handleFlip()}
                />
              )}
            </div>
          )}
        </div>

        <div className={styles.panel}>
          {result && <ScanResultCard result={result} outcome={outcome} onScanAgain={handleScanAgain} />}
          {error && (
            <p role="alert" className={styles.error}>
              {error}
            </p>
          )}
          {notice && <p role="status">{notice}</p>}
        </div>
      </div>
    </Layer>
  );
}

/** A browser lists all cameras only after one of them has started. */
function useSeveralCameras(track: MediaStreamTrack | null): boolean {
  // Zero until the first list arrives, so the switch button stays hidden at first. One camera
  // gives 1 > 1, false; two give true.
  const [count, setCount] = useState(0);
  useEffect(() => {
    // Asks again for each new track. When the track becomes null the last count is kept.
    if (track) void listCameras().then((cameras) => setCount(cameras.length));
  }, [track]);
  return count > 1;
}
