/*
 * Puts a textarea in the box of the single-line field. `useField` divides the props: `frame` goes
 * to the surrounding `Field`, and its error also marks the box, while `control` goes to the
 * textarea.
 */
import type { ComponentPropsWithRef } from 'react';
import { cn } from '../cn';
import { Field, type FieldProps, useField } from './Field';
import styles from './Input.module.css';

type TextAreaProps = FieldProps & ComponentPropsWithRef<'textarea'>;

/** A text field with several lines. The user can make it taller. */
export function TextArea({ className, ...props }: TextAreaProps) {
  const { frame, control } = useField(props);
  return (
    <Field {...frame}>
      <div className={cn(styles.box, Boolean(frame.error) && styles.error)}>
        <textarea {...control} className={cn(styles.control, styles.area, className)} />
      </div>
    </Field>
  );
}
