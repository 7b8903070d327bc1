/*
 * Shows a picture under a round crop mask and hands the parent a function that cuts out the chosen
 * part. The Cropper, the wheel and the slider all change one zoom state, and useCropSide fits the
 * crop square to the dialog. The Cropper reports the selected area into a ref, which is read when
 * the user confirms. Uploading, the busy state and errors belong to the parent.
 */
import { type CSSProperties, useEffect, useRef, useState } from 'react';
import Cropper, { type Area, type MediaSize } from 'react-easy-crop';
import 'react-easy-crop/react-easy-crop.css';
import { Btn } from '../../ui/controls/Btn';
import { Modal } from '../../ui/layers/Modal';
import { RefusalNote } from '../../ui/RefusalNote';
import { cropSideFor, keepInZoomRange, ZOOM_RANGE, zoomByWheel } from './crop-rules';
import { cutAvatar } from './cut-avatar';
import type { ChosenPicture } from './use-chosen-picture';
import styles from './AvatarCrop.module.css';

interface AvatarCropDialogProps {
  picture: ChosenPicture;
  isBusy: boolean;
  /** The reason why the last attempt failed. */
  error?: string;
  /** Called with a function that creates the cropped picture. The function can fail. */
  onCrop: (cut: () => Promise<File>) => void;
  onClose: () => void;
}

/** Lets the user choose the visible part of a picture. */
export function AvatarCropDialog({ picture, isBusy, error, onCrop, onClose }: AvatarCropDialogProps) {
  const { viewport, side } = useCropSide();
  const [position, setPosition] = useState({ x: 0, y: 0 });
  // Relative to the zoom at which the picture just covers the square, so it keeps its meaning when
  // the side changes. The Cropper works with covering * zoom: with a covering of 2/3, its value 1
  // is stored as 1.5.
  const [zoom, setZoom] = useState<number>(ZOOM_RANGE.min);
  // Null until the Cropper reports the size; covering is 1 until then. A 520×390 picture and a
  // side of 260 give 260 / 390, about 0.67, so the shorter edge fills the square exactly.
  const [media, setMedia] = useState<MediaSize | null>(null);
  const area = useRef<Area | null>(null);
  // At the smallest zoom every picture just covers the square.
  const covering = media ? side / Math.min(media.width, media.height) : 1;

  // Used for the dialog's own ways of closing, which must not drop an upload in progress.
  const close = () => {
    if (!isBusy) onClose();
  };
  const handleCrop = () => {
    // Read now, so that moving the picture later cannot change the cut. The cutting itself waits
    // until the parent calls the function, which lets the parent handle its failure too.
    const chosen = area.current;
    onCrop(() => cutAvatar(picture, chosen, side));
  };

  return (
    <Modal title="Обрезка фото" className={styles.dialog} onClose={close}>
      <div ref={viewport} className={styles.viewport}>
        <Cropper
          // It does not notice when the side of its square and the zoom change together.
          key={side}
          image={picture.url}
          aspect={1}
          cropShape="round"
          cropSize={{ width: side, height: side }}
          crop={position}
          zoom={covering * zoom}
          minZoom={covering * ZOOM_RANGE.min}
          maxZoom={covering * ZOOM_RANGE.max}
          setMediaSize={setMedia}
          onCropChange={setPosition}
          onZoomChange={(value) => setZoom(keepInZoomRange(value / covering))}
          onWheelRequest={(event) => {
            // Returning false keeps the Cropper from applying its own wheel zoom. It then leaves
            // the event alone, so the default scrolling has to be prevented here.
            event.preventDefault();
            // The updater form lets several wheel events before the next render add up.
            setZoom((known) => zoomByWheel(known, event.deltaY));
            return false;
          }}
          onCropComplete={(_part, pixels) => {
            // The second argument is the area in pixels of the picture itself, not a percentage.
            area.current = pixels;
          }}
          classes={{ cropAreaClassName: styles.area }}
          disableAutomaticStylesInjection
        />
      </div>
      <label className={styles.zoom}>
        <b>Масштаб</b>
        <span>{`${Math.round(zoom * 100)}%`}</span>
        <input
          type="range"
          aria-label="Масштаб"
          className={styles.slider}
          style={{ '--seek-p': `${zoomPart(zoom) * 100}%` } as CSSProperties}
          {...ZOOM_RANGE}
          value={zoom}
          onChange={(event) => setZoom(Number(event.target.value))}
        />
      </label>
      <p className={styles.hint}>Перетащите фото для выбора области. Колесо мыши или два пальца меняют масштаб.</p>
      <RefusalNote refusal={error ? { message: error } : null} />
      <div className={styles.buttons}>
        <Btn variant="secondary" disabled={isBusy} onClick={onClose}>
          Отмена
        </Btn>
        <Btn disabled={isBusy} onClick={handleCrop}>
          {isBusy ? 'Загружаем...' : 'Обрезать и загрузить'}
        </Btn>
      </div>
    </Modal>
  );
}

/** The position of the slider, from 0 to 1. */
const zoomPart = (zoom: number): number => (zoom - ZOOM_RANGE.min) / (ZOOM_RANGE.max - ZOOM_RANGE.min);

/** The side of the square. It depends on the size of the dialog. */
function useCropSide() {
  const viewport = useRef<HTMLDivElement>(null);
  // Stands in until the first measurement.
  const [side, setSide] = useState(260);
  useEffect(() => {
    const element = viewport.current;
    if (!element) return;
    const observer = new ResizeObserver(() => {
      const { clientWidth, clientHeight } = element;
      // An element without a layout measures 0×0; the last usable side is kept then.
      if (clientWidth > 0 && clientHeight > 0) setSide(cropSideFor(clientWidth, clientHeight));
    });
    observer.observe(element);
    return () => observer.disconnect();
  }, []);
  return { viewport, side };
}
