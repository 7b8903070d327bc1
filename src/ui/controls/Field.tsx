import { type ReactNode, useId } from 'react';
import { cn } from '../cn';
import styles from './Input.module.css';

export interface FieldProps {
  label?: ReactNode;
  /** Shown below the control while there is no error. */
  hint?: ReactNode;
  error?: ReactNode;
  fieldClassName?: string;
}

/** The frame of every form control: the label above, and one line of help or an error below. */
export function Field({
  controlId,
  label,
  hint,
  error,
  fieldClassName,
  children,
}: FieldProps & { controlId: string; children: ReactNode }) {
  return (
    <div className={cn(styles.field, fieldClassName)}>
      {label && (
        <label htmlFor={controlId} className={styles.label}>
          {label}
        </label>
      )}
      {children}
      {(error || hint) && (
        <span
          id={noteId(controlId)}
          className={error ? styles.errorText : styles.hint}
          role={error ? 'alert' : undefined}
        >
          {error || hint}
        </span>
      )}
    </div>
  );
}

/** Separates the props of the frame from those of the element, and connects the two for assistive technology. */
export function useField<P extends FieldProps & { id?: string }>({
  label,
  hint,
  error,
  fieldClassName,
  id,
  ...attributes
}: P) {
  const ownId = useId();
  const controlId = id ?? ownId;
  return {
    frame: { controlId, label, hint, error, fieldClassName },
    control: {
      'aria-invalid': error ? true : undefined,
      'aria-describedby': error || hint ? noteId(controlId) : undefined,
      ...attributes,
      id: controlId,
    },
  };
}

const noteId = (controlId: string) => `${controlId}-note`;
