import type { ReactNode } from 'react';
import { cn } from '../ui/cn';
import styles from './GateFrame.module.css';

interface GateFrameProps {
  hasLogo?: boolean;
  className?: string;
  children: ReactNode;
}

/** The frame of all screens before the app: a column in the middle of an empty window. */
export function GateFrame({ hasLogo = false, className, children }: GateFrameProps) {
  return (
    <main className={cn(styles.ground, className)}>
      <div className={styles.column}>
        {hasLogo && <img src="/assets/logo.png" alt="Таво.Чат" width={72} height={72} className={styles.logo} />}
        {children}
      </div>
    </main>
  );
}
