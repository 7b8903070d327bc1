import { useRef } from 'react';
import { SearchInput } from '../ui/controls/SearchInput';
import { useDismissKeys } from '../ui/layers/use-dismiss-keys';
import { useReturningFocus } from '../ui/layers/use-focus-inside';
import styles from './ChatList.module.css';

interface ChatSearchProps {
  query: string;
  onChange: (query: string) => void;
  onClose: () => void;
}

/** The search box above the list. */
export function ChatSearch({ query, onChange, onClose }: ChatSearchProps) {
  const box = useRef<HTMLDivElement>(null);
  useReturningFocus(box);
  return (
    <div ref={box} className={styles.search}>
      <SearchInput
        // oxlint-disable-next-line jsx-a11y/no-autofocus -- the user has just asked for it
        autoFocus
        value={query}
        placeholder="Поиск: чаты, пользователи, группы, каналы"
        aria-label="Поиск"
        onChange={(event) => onChange(event.target.value)}
        onKeyDown={(event) => {
          if (event.key !== 'Escape') return;
          event.preventDefault();
          onClose();
        }}
      />
    </div>
  );
}

/** Closes the search box on "back" and Escape, wherever the focus is. An open chat handles these keys first. */
export function SearchBackStep({ onBack }: { onBack: () => void }) {
  useDismissKeys(onBack, { layer: 'pane' });
  return null;
}
