/*
 * Pairs a native checkbox input with a drawn mark, so keyboard, labels and forms keep working with
 * a real form element.
 */
import type { ComponentPropsWithRef } from 'react';
import { cn } from '../cn';
import { TCIcon } from '../look/TCIcon';
import styles from './Checkbox.module.css';

/**
 * The handler gets the new state itself instead of the event.
 */
interface CheckboxProps extends Omit<ComponentPropsWithRef<'input'>, 'type' | 'onChange'> {
  onChange?: (checked: boolean) => void;
}

/** The round check box. The browser's own check box covers it and receives the presses. */
export function Checkbox({ onChange, className, ...attributes }: CheckboxProps) {
  // `className` goes to the wrapper, while the other attributes, such as `checked`, go to the
  // input.
  return (
    <span className={cn(styles.box, className)}>
      <input
        {...attributes}
        type="checkbox"
        className={styles.native}
        readOnly={!onChange}
        onChange={(event) => onChange?.(event.target.checked)}
      />
      <span className={styles.mark}>
        <TCIcon name="check" size={15} />
      </span>
    </span>
  );
}
