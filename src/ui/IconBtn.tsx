import type { ComponentPropsWithRef } from 'react';
import { cn } from './cn';
import { type IconName, TCIcon } from './TCIcon';
import styles from './IconBtn.module.css';

export interface IconBtnProps extends Omit<ComponentPropsWithRef<'button'>, 'type'> {
  icon: IconName;
  /** The tooltip, and the accessible name unless there is an `aria-label`. */
  title?: string;
  /** Size of the glyph. */
  size?: number;
}

/** A button that shows only an icon; what stands inside it (a counter) is drawn over the icon. */
export function IconBtn({ icon, title, size = 20, className, children, ...attributes }: IconBtnProps) {
  return (
    <button aria-label={title} {...attributes} type="button" title={title} className={cn(styles.button, className)}>
      <TCIcon name={icon} size={size} />
      {children}
    </button>
  );
}
