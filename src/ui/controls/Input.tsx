/*
 * Draws a single-line text box with an optional icon and an end box for a clear button or other
 * content. `useField` splits the props into `frame`, for the `Field` around the box, and
 * `control`, for the input itself. Clearing stores nothing here: it reports to the caller, who
 * passes the new value back down.
 */
import type { ChangeEvent, ComponentPropsWithRef, ReactNode } from 'react';
import { cn } from '../cn';
import { Field, type FieldProps, useField } from './Field';
import { type IconName, TCIcon } from '../look/TCIcon';
import styles from './Input.module.css';

export interface InputProps extends FieldProps, ComponentPropsWithRef<'input'> {
  icon?: IconName;
  /** Shows a button that clears the field. */
  clearable?: boolean;
  onClear?: () => void;
  /** The class of the box around the text. */
  wrapClassName?: string;
  rightElement?: ReactNode;
}

/** A text field with one line. The caller keeps the value. */
export function Input({
  icon,
  clearable = false,
  onClear,
  wrapClassName,
  rightElement,
  className,
  ...props
}: InputProps) {
  const { frame, control } = useField(props);
  // Depends on `clearable` and not on the text, so the end box and its class stay while the clear
  // button comes and goes with typing.
  const hasEnd = clearable || Boolean(rightElement);
  // A missing value counts as empty, while the number 0 becomes '0' and still gets the clear
  // button.
  const isFilled = String(props.value ?? '') !== '';

  const handleClear = () => {
    onClear?.();
    // Handlers of `onChange` can read just `target.value` here, because this object carries
    // nothing else of an event.
    props.onChange?.({ target: { value: '' } } as ChangeEvent<HTMLInputElement>);
  };

  return (
    <Field {...frame}>
      <div className={cn(styles.box, Boolean(frame.error) && styles.error, wrapClassName)}>
        {icon && (
          <span className={styles.icon}>
            <TCIcon name={icon} size={18} />
          </span>
        )}
        <input
          {...control}
          className={cn(styles.control, icon && styles.hasIcon, hasEnd && styles.hasEnd, className)}
        />
        {hasEnd && (
          <div className={styles.end}>
            {rightElement}
            {clearable && isFilled && (
              <button
                type="button"
                tabIndex={-1}
                className={styles.clear}
                title="Очистить"
                aria-label="Очистить"
                disabled={props.disabled}
                // Keeps the focus in the field.
                onMouseDown={(event) => event.preventDefault()}
                onClick={handleClear}
              >
                <TCIcon name="close" size={16} />
              </button>
            )}
          </div>
        )}
      </div>
    </Field>
  );
}
