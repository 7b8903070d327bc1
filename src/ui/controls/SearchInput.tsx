/*
 * Presets `Input` for searching; the caller's props come after the presets and can replace them,
 * while `wrapClassName` is joined.
 */
import { cn } from '../cn';
import { Input, type InputProps } from './Input';
import styles from './Input.module.css';

export function SearchInput({ wrapClassName, ...props }: InputProps) {
  return (
    <Input icon="search" inputMode="search" clearable {...props} wrapClassName={cn(styles.search, wrapClassName)} />
  );
}
