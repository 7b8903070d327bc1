import type { CSSProperties, ReactNode } from 'react';
import { cn } from '../../ui/cn';
import { Spinner } from '../../ui/look/Spinner';
import type { MediaSize } from '../media/media-geometry';
import type { ViewerLie } from './viewer-view';
import styles from './ViewedFrame.module.css';

interface ViewedFrameProps {
  /** The size of the picture or video; null while it is unknown. */
  size: MediaSize | null;
  lie?: Pick<ViewerLie, 'rotation'>;
  /** Videos fill the stage. Small pictures are enlarged only a little. */
  isFilm?: boolean;
  /** What the user is waiting for, for example "Загрузка видео". */
  waitingFor?: string | false;
  className?: string;
  children: ReactNode;
}

/** The frame of a picture or video on the stage. It is as large as possible, even after a turn by 90 degrees. */
export function ViewedFrame({ size, lie, isFilm = false, waitingFor, className, children }: ViewedFrameProps) {
  const ratio = size ? size.width / size.height : 16 / 9;
  const isOnSide = (lie?.rotation ?? 0) % 180 !== 0;
  const natural = size && !isFilm ? Math.max(SMALLEST, isOnSide ? size.height : size.width) : undefined;
  const style = {
    '--ratio': isOnSide ? 1 / ratio : ratio,
    '--natural-width': natural && `${natural}px`,
  } as CSSProperties;
  return (
    <div className={cn(styles.frame, isOnSide && styles.onSide, className)} style={style}>
      {children}
      {waitingFor && (
        <span className={styles.middle}>
          <Spinner size={36} label={waitingFor} />
        </span>
      )}
    </div>
  );
}

const SMALLEST = 320;

/**
 * Combines movement, zoom and rotation in one transform, so that the browser does not have to draw the picture again.
 */
export const lieStyle = ({ pan, zoom, rotation }: Pick<ViewerLie, 'pan' | 'zoom' | 'rotation'>): CSSProperties => ({
  transform: `translate(${pan.x}px, ${pan.y}px) scale(${zoom}) rotate(${rotation}deg)`,
});
