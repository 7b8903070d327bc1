import { type ReactNode, useEffect, useRef } from 'react';
import styles from './MediaFrame.module.css';

interface MediaFrameProps {
  /** The address of the shown picture or video. */
  source: string;
  /** True for videos and animated pictures. Their background is a still picture. */
  isMoving?: boolean;
  /** Whether the picture covers the whole frame, so that no background is visible. */
  isFilled?: boolean;
  /** The picture or video. */
  children: ReactNode;
}

/** Shows a whole picture. The rest of the frame is filled with the same picture, enlarged and blurred. */
export const MediaFrame = ({ source, isMoving = false, isFilled = false, children }: MediaFrameProps) => (
  <span className={styles.frame}>
    {source !== '' && !isFilled && (isMoving ? <StillBackdrop key={source} /> : <PictureBackdrop source={source} />)}
    <span className={isFilled ? styles.filled : styles.whole}>{children}</span>
  </span>
);

/** The browser decodes an image element outside the main thread. A canvas would block the page. */
const PictureBackdrop = ({ source }: { source: string }) => (
  <img src={source} alt="" aria-hidden="true" decoding="async" className={styles.backdrop} />
);

const MAX_SIDE_PX = 96;
const NEW_PICTURE_EVENTS = ['load', 'loadeddata', 'seeked', 'playing'];

/** Copies the picture or video beside it whenever its content changes. */
function StillBackdrop() {
  const canvas = useRef<HTMLCanvasElement>(null);

  useEffect(() => {
    const media = canvas.current?.parentElement?.querySelector<HTMLImageElement | HTMLVideoElement>('img, video');
    if (!media) return undefined;
    let frame: number | undefined;
    const draw = () => {
      if (canvas.current) drawSmall(canvas.current, media);
    };
    const handleNewPicture = () => {
      draw();
      // A video reports a new position before it shows the new frame.
      if (!(media instanceof HTMLVideoElement) || frame !== undefined || !media.requestVideoFrameCallback) return;
      frame = media.requestVideoFrameCallback(() => {
        frame = undefined;
        draw();
      });
    };
    draw();
    for (const event of NEW_PICTURE_EVENTS) media.addEventListener(event, handleNewPicture);
    return () => {
      for (const event of NEW_PICTURE_EVENTS) media.removeEventListener(event, handleNewPicture);
      if (frame !== undefined) (media as HTMLVideoElement).cancelVideoFrameCallback(frame);
    };
  }, []);

  return <canvas ref={canvas} width={1} height={1} aria-hidden="true" className={styles.backdrop} />;
}

function drawSmall(canvas: HTMLCanvasElement, media: HTMLImageElement | HTMLVideoElement): void {
  const isFilm = media instanceof HTMLVideoElement;
  if (isFilm && media.readyState < media.HAVE_CURRENT_DATA) return;
  const [width, height] = isFilm ? [media.videoWidth, media.videoHeight] : [media.naturalWidth, media.naturalHeight];
  if (!width || !height) return;
  const scale = MAX_SIDE_PX / Math.max(width, height);
  canvas.width = Math.max(1, Math.round(width * scale));
  canvas.height = Math.max(1, Math.round(height * scale));
  try {
    canvas.getContext('2d')?.drawImage(media, 0, 0, canvas.width, canvas.height);
  } catch {
    // Some pictures may not be copied. Then the background stays empty.
  }
}
