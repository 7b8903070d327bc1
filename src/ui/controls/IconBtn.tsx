import type { ComponentPropsWithRef } from 'react';
import { cn } from '../cn';
import { Counter, formatCount } from './Counter';
import { SAID_ONCE } from './named';
import { type IconName, TCIcon } from '../look/TCIcon';
import { shielded } from '../second-press';
import styles from './IconBtn.module.css';

interface IconBtnProps extends Omit<ComponentPropsWithRef<'button'>, 'type'> {
  icon: IconName;
  /** The tooltip. Also the accessible name if there is no `aria-label`. */
  title?: string;
  /** The size of the icon. */
  size?: number;
  /** The number of unread things behind the button. Shown above 0. */
  count?: number;
}

/** A button that shows only an icon. A cross takes something away, and what is beside it comes to lie under the pointer. */
export function IconBtn({ icon, title, size = 20, count = 0, className, children, ...attributes }: IconBtnProps) {
  const name = attributes['aria-label'] ?? title;
  const onClick = icon === 'close' ? shielded(attributes.onClick) : attributes.onClick;
  return (
    <button
      {...attributes}
      type="button"
      onClick={onClick}
      title={title}
      aria-label={count > 0 ? `${name}, ${formatCount(count)}` : name}
      {...(name?.includes(title ?? '') && SAID_ONCE)}
      className={cn(styles.button, className)}
    >
      <TCIcon name={icon} size={size} />
      {count > 0 && <Counter count={count} className={styles.count} />}
      {children}
    </button>
  );
}
