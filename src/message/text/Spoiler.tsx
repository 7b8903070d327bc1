import { type KeyboardEvent, type MouseEvent, type ReactNode, useState } from 'react';
import { cn } from '../../ui/cn';
import styles from './MessageText.module.css';

/** A part of a text that only shows when it is pressed. */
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
      // The first press uncovers a link, and only the next one follows it.
      onClickCapture={isHidden ? toggle : undefined}
      onClick={isHidden ? undefined : toggle}
      onKeyDown={handleKeyDown}
    >
      <span>{children}</span>
    </span>
  );
}
