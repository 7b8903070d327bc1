import type { CSSProperties } from 'react';
import { cn } from '../cn';
import styles from './Skeleton.module.css';

interface SkeletonProps {
  width?: number | string;
  height?: number | string;
  circle?: boolean;
  className?: string;
  style?: CSSProperties;
}

/** A placeholder for something that is still loading. */
export function Skeleton({ width, height, circle = false, className, style }: SkeletonProps) {
  // `style` is spread last, so a width or height in it wins over the props.
  return (
    <span
      className={cn(styles.skeleton, circle && styles.circle, className)}
      style={{ width, height, ...style }}
      aria-hidden="true"
    />
  );
}

/** Placeholder rows for a list of people or chats. */
export function SkeletonList({ count = 6 }: { count?: number }) {
  // The single status label speaks for the whole list, because each `Skeleton` inside is hidden
  // from screen readers.
  return (
    <div role="status" aria-label="Загрузка">
      {Array.from({ length: count }, (_, index) => (
        <div key={index} className={styles.row}>
          <Skeleton circle width={44} height={44} />
          <div className={styles.lines}>
            <Skeleton width="60%" height={12} />
            <Skeleton width="85%" height={10} />
          </div>
        </div>
      ))}
    </div>
  );
}
