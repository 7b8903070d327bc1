import type { CSSProperties, ReactNode } from 'react';
import { cn } from '../../ui/cn';
import type { MediaSize } from '../media/media-geometry';
import type { ViewerLie } from './viewer-view';
import styles from './ViewedFrame.module.css';

interface ViewedFrameProps {
  /** Of the picture or film; null while nobody knows it. */
  size: MediaSize | null;
  lie?: Pick<ViewerLie, 'rotation'>;
  /** Films fill the stage, pictures only grow a little. */
  isFilm?: boolean;
  className?: string;
  children: ReactNode;
}

/** The place of a picture or film on the stage: as large as fits, also when it has been turned on its side. */
export function ViewedFrame({ size, lie, isFilm = false, className, children }: ViewedFrameProps) {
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
    </div>
  );
}

const SMALLEST = 320;

/** How the viewer moves, grows and turns a picture: all at once, so that nothing else has to be drawn again. */
export const lieStyle = ({ pan, zoom, rotation }: Pick<ViewerLie, 'pan' | 'zoom' | 'rotation'>): CSSProperties => ({
  transform: `translate(${pan.x}px, ${pan.y}px) scale(${zoom}) rotate(${rotation}deg)`,
});
