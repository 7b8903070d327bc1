import { SearchInput } from '../ui/SearchInput';
import { useBackHandler } from '../ui/use-back-handler';
import styles from './ChatList.module.css';

export interface ChatSearchProps {
  query: string;
  onChange: (query: string) => void;
  onClose: () => void;
}

/** The search box above the list. */
export function ChatSearch({ query, onChange, onClose }: ChatSearchProps) {
  return (
    <div className={styles.search}>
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

/** Lets the phone's back button close the search box, while no open chat lies over it. */
export function SearchBackStep({ onBack }: { onBack: () => void }) {
  useBackHandler(onBack);
  return null;
}
