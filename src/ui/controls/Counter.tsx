import { cn } from '../cn';
import styles from './Counter.module.css';

interface CounterProps {
  /** 0 shows a dot: there is something new, but no number. */
  count: number;
  /** For counts that need no attention. */
  muted?: boolean;
  className?: string;
}

/** The number of unread things on a row, a tab or an icon. */
export function Counter({ count, muted = false, className }: CounterProps) {
  const isDot = count <= 0;
  return (
    <span className={cn(styles.counter, muted && styles.muted, isDot && styles.dot, className)}>
      {!isDot && formatCount(count)}
    </span>
  );
}

export const formatCount = (count: number): string => (count > 99 ? '99+' : String(count));
