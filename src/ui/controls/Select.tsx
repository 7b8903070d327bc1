/*
 * Draws a native select in the same kind of box as the text field, with the same stylesheet.
 * `useField` divides the props between the `Field` around it and the select, which gets its
 * options through `control`.
 */
import type { ComponentPropsWithRef } from 'react';
import { cn } from '../cn';
import { Field, type FieldProps, useField } from './Field';
import { type IconName, TCIcon } from '../look/TCIcon';
import styles from './Input.module.css';

interface SelectProps extends FieldProps, ComponentPropsWithRef<'select'> {
  icon?: IconName;
  /** The class of the box around the choice. */
  wrapClassName?: string;
}

/** A drop-down list. The options are its children. */
export function Select({ icon, wrapClassName, className, ...props }: SelectProps) {
  // `icon` and both class names are taken out before this call, so they do not pass through
  // `useField` and are placed by hand below.
  const { frame, control } = useField(props);
  return (
    <Field {...frame}>
      <div className={cn(styles.box, Boolean(frame.error) && styles.error, wrapClassName)}>
        {icon && (
          <span className={styles.icon}>
            <TCIcon name={icon} size={18} />
          </span>
        )}
        <select {...control} className={cn(styles.control, styles.select, icon && styles.hasIcon, className)} />
        <span className={styles.arrow} aria-hidden="true">
          <TCIcon name="chev-down" size={17} />
        </span>
      </div>
    </Field>
  );
}
