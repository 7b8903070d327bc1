/*
 * Shows the live camera picture and turns its current frame into a JPEG file that is attached as a
 * photo. `useCamera` supplies the video ref, readiness, errors, retry and the switch between
 * cameras; this screen adds the capture and reports its failures through the same error state. An
 * error replaces the switch button with a message and a retry.
 */
import { useState } from 'react';
import { CANVAS_IS_HIDDEN, canReadCanvas } from '../../platform/browser/canvas';
import { Btn } from '../../ui/controls/Btn';
import { useIsShown } from '../../ui/hooks/use-is-shown';
import { AttachmentScreen } from '../../ui/layers/AttachmentScreen';
import { TCIcon } from '../../ui/look/TCIcon';
import type { AttachmentScreenTools } from './AttachmentViews';
import { describeFile } from './pending-attachments';
import { useCamera } from './use-camera';
import styles from './CameraCapture.module.css';

/** Takes a photo with the browser's camera at full resolution. */
export function CameraCapture({ attach, onBack, onClose }: AttachmentScreenTools) {
  const [isSaving, setIsSaving] = useState(false);
  const camera = useCamera();
  const { preview } = camera;
  // A ref and not a value, because `handleCapture` must read the current state after its wait, not
  // the one from the render that started it.
  const isOpen = useIsShown();

  const handleCapture = async () => {
    const video = preview.current;
    // The width is 0 until the video knows its dimensions, and a canvas of that size gives no
    // picture. The second check keeps a capture from starting while another is being saved.
    if (!video?.videoWidth || isSaving) return;
    // Checked before drawing, since a browser that hides canvas contents could yield a spoiled
    // picture without any exception for the catch below.
    if (!canReadCanvas()) return camera.setError(CANVAS_IS_HIDDEN);
    setIsSaving(true);
    camera.setError('');
    try {
      const photo = await takePhoto(video);
      // Encoding takes time, and the user may leave meanwhile. The photo is then dropped instead
      // of being attached after the screen has gone.
      if (isOpen.current) attach([{ ...describeFile(photo), kind: 'photo' }]);
    } catch {
      camera.setError('Не удалось сделать снимок. Попробуйте ещё раз.');
    }
    // Reached after success and failure alike, as the catch doesn't rethrow, so the button works
    // again.
    setIsSaving(false);
  };

  return (
    <AttachmentScreen
      title="Камера"
      onBack={onBack}
      onClose={onClose}
      footer={
        <Btn
          icon="camera"
          className={styles.capture}
          disabled={!camera.isReady || isSaving}
          onClick={() => void handleCapture()}
        >
          {isSaving ? 'Сохраняем…' : 'Сделать фото'}
        </Btn>
      }
    >
      <div className={styles.view}>
        <video ref={preview} muted playsInline hidden={!camera.isReady} />
        {!camera.isReady && !camera.error && (
          <p role="status" className={styles.note}>
            <TCIcon name="camera" size={40} />
            Подключаем камеру…
          </p>
        )}
        {camera.error && (
          <div className={styles.note}>
            <TCIcon name="camera" size={40} />
            <p role="alert">{camera.error}</p>
            <Btn size="sm" variant="secondary" onClick={camera.retry}>
              Повторить
            </Btn>
          </div>
        )}
        {!camera.error && (
          <Btn
            size="sm"
            variant="secondary"
            icon="refresh"
            aria-label="Переключить фронтальную и заднюю камеру"
            disabled={!camera.isReady || isSaving}
            onClick={camera.switchCamera}
          >
            Переключить камеру
          </Btn>
        )}
      </div>
    </AttachmentScreen>
  );
}

/**
 * Draws the current frame on a canvas that is never added to the page, and encodes it.
 */
async function takePhoto(video: HTMLVideoElement): Promise<File> {
  const canvas = document.createElement('canvas');
  // Uses the stream's own dimensions, not the size on screen. A 1920×1080 stream shown in a
  // 360-pixel-wide box still gives a 1920×1080 photo.
  canvas.width = video.videoWidth;
  canvas.height = video.videoHeight;
  const context = canvas.getContext('2d');
  context?.drawImage(video, 0, 0);
  // `toBlob` reports through a callback, hence the promise. It passes null when it can't encode; a
  // missing context also ends up as null, so a single check below covers both.
  const photo = context && (await new Promise<Blob | null>((resolve) => canvas.toBlob(resolve, 'image/jpeg', 0.95)));
  if (!photo) throw new Error('no_picture');
  return new File([photo], `photo-${Date.now()}.jpg`, { type: 'image/jpeg' });
}
