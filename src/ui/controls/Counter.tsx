import { cn } from '../cn';
import styles from './Counter.module.css';

export interface CounterProps {
  /** 0 draws a dot: something is new, without a number. */
  count: number;
  /** For what does not call for attention. */
  muted?: boolean;
  className?: string;
}

/** How much is unread: on a row, a tab, an icon. */
export function Counter({ count, muted = false, className }: CounterProps) {
  const isDot = count <= 0;
  return (
    <span className={cn(styles.counter, muted && styles.muted, isDot && styles.dot, className)}>
      {!isDot && formatCount(count)}
    </span>
  );
}

export const formatCount = (count: number): string => (count > 99 ? '99+' : String(count));
