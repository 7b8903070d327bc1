import type { CSSProperties } from 'react';
import { cn } from '../cn';
import styles from './Skeleton.module.css';

export interface SkeletonProps {
  width?: number | string;
  height?: number | string;
  circle?: boolean;
  className?: string;
  style?: CSSProperties;
}

/** Keeps the place of something that is still loading. */
export function Skeleton({ width, height, circle = false, className, style }: SkeletonProps) {
  return (
    <span
      className={cn(styles.skeleton, circle && styles.circle, className)}
      style={{ width, height, ...style }}
      aria-hidden="true"
    />
  );
}

/** Rows of a list of people or chats that is still loading. */
export function SkeletonList({ count = 6 }: { count?: number }) {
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
