import { type ReactNode, useEffect, useRef } from 'react';
import styles from './MediaFrame.module.css';

interface MediaFrameProps {
  /** The address that is shown. */
  source: string;
  /** Films and moving pictures: what lies behind them stands still. */
  isMoving?: boolean;
  /** Nothing of the frame is left beside the picture. */
  isFilled?: boolean;
  /** One picture or film. */
  children: ReactNode;
}

/** Shows a picture whole. What it leaves free of its frame is filled with the same picture, large and blurred. */
export const MediaFrame = ({ source, isMoving = false, isFilled = false, children }: MediaFrameProps) => (
  <span className={styles.frame}>
    {source !== '' && !isFilled && (isMoving ? <StillBackdrop key={source} /> : <PictureBackdrop source={source} />)}
    <span className={isFilled ? styles.filled : styles.whole}>{children}</span>
  </span>
);

/** The browser decodes it beside the page's own thread, unlike everything that is drawn on a canvas. */
const PictureBackdrop = ({ source }: { source: string }) => (
  <img src={source} alt="" aria-hidden="true" decoding="async" className={styles.backdrop} />
);

const MAX_SIDE_PX = 96;
const NEW_PICTURE_EVENTS = ['load', 'loadeddata', 'seeked', 'playing'];

/** Copies the picture or film beside it whenever that shows something new. */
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
      // A film tells of a new place before it shows the picture there.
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
    // Nothing lies behind a picture that may not be copied.
  }
}
