/*
 * Draws a labelled button with an optional icon, and builds its classes in a function that other
 * elements can share.
 */
import type { ComponentPropsWithRef } from 'react';
import { cn } from '../cn';
import { type IconName, TCIcon } from '../look/TCIcon';
import { Words } from '../look/Words';
import styles from './Btn.module.css';

export interface BtnLook {
  variant?: 'primary' | 'secondary' | 'soft' | 'ghost' | 'danger' | 'dark';
  size?: 'sm' | 'md';
  /** Shown before the label. */
  icon?: IconName;
}

type BtnProps = BtnLook & ComponentPropsWithRef<'button'>;

/**
 * The default type keeps a button inside a form from submitting it. `data-guarded` stands before
 * the spread attributes, so a caller can override it; `type` and the class come after them.
 */
export function Btn({ variant, size, icon, className, type = 'button', children, ...attributes }: BtnProps) {
  return (
    <button
      data-guarded={variant === 'danger' || undefined}
      {...attributes}
      type={type}
      className={btnClassName({ variant, size }, className)}
    >
      {icon && <TCIcon name={icon} size={18} />}
      <Words>{children}</Words>
    </button>
  );
}

/** The class for the look of a button, for other elements that must look like one. */
export function btnClassName({ variant = 'primary', size }: BtnLook, className?: string): string {
  // Only "sm" adds a size class; "md" and no size look the same.
  return cn(styles.btn, styles[variant], size === 'sm' && styles.sm, className);
}
