/*
 * Wraps the common Input so that its owner receives a cleaned login instead of a change event. The
 * owner keeps the value, and the field keeps only the error of the last change.
 */
import { useState } from 'react';
import { Input, type InputProps } from '../ui/controls/Input';
import { findLoginFault, hasForeignLetters, sanitizeLoginInput } from './login-rules';

interface LoginInputProps extends Omit<InputProps, 'onChange'> {
  value: string;
  onChange: (login: string) => void;
}

/** The field for a chat's login. Forbidden letters are removed, and the field says why. */
export function LoginInput({ onChange, ...props }: LoginInputProps) {
  // An `error` among the caller's props replaces this one, because they are spread after it.
  const [error, setError] = useState<string>();
  return (
    <Input
      autoCapitalize="none"
      autoComplete="off"
      spellCheck={false}
      error={error}
      {...props}
      onChange={({ target }) => {
        // Looks at the raw text, since the cleaned one has lost the letters to complain about. The
        // next change without such letters clears the error.
        setError(hasForeignLetters(target.value) ? findLoginFault(target.value) : undefined);
        onChange(sanitizeLoginInput(target.value));
      }}
    />
  );
}
