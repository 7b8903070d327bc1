import { type KeyboardEvent, type MouseEvent, type ReactNode, useState } from 'react';
import { cn } from '../../ui/cn';
import styles from './MessageText.module.css';

/** A hidden part of a text. A press reveals it. */
export function Spoiler({ children }: { children: ReactNode }) {
  const [isHidden, setIsHidden] = useState(true);

  const toggle = (event: MouseEvent | KeyboardEvent) => {
    event.preventDefault();
    event.stopPropagation();
    setIsHidden(!isHidden);
  };
  const handleKeyDown = (event: KeyboardEvent) => {
    if (event.target === event.currentTarget && (event.key === 'Enter' || event.key === ' ')) toggle(event);
  };

  return (
    <span
      role="button"
      tabIndex={0}
      title={isHidden ? 'Нажмите, чтобы открыть' : 'Скрыть'}
      aria-label={isHidden ? 'Скрытый текст' : undefined}
      className={cn(styles.spoiler, isHidden && styles.hidden)}
      data-message-action
      // The first press reveals a hidden link. Only the next press opens it.
      onClickCapture={isHidden ? toggle : undefined}
      onClick={isHidden ? undefined : toggle}
      onKeyDown={handleKeyDown}
    >
      <span>{children}</span>
    </span>
  );
}
