/*
 * Shows a search field with ready phrases below it. The text belongs to the caller: typing and
 * choosing a phrase both report through `onChange`, and the phrase equal to the query is marked as
 * pressed.
 */
import { useEffect, useRef } from 'react';
import { SearchInput } from '../../ui/controls/SearchInput';
import { scrollToMiddle } from '../../ui/scroll-to-middle';
import styles from './StickerPanel.module.css';

/**
 * "плак" is deliberately usable as a stem: the search accepts a part of a sticker's word, so it
 * finds "плакать".
 */
const SUGGESTIONS = ['люблю', 'доброе утро', 'доброй ночи', 'привет', 'спасибо', 'плак'];

/** A search for stickers by a phrase. The user types the phrase or chooses one. */
export function StickerSearch({ query, onChange }: { query: string; onChange: (query: string) => void }) {
  const field = useRef<HTMLInputElement>(null);
  // The empty dependency list limits focusing to the moment the search opens.
  useEffect(() => {
    // On a phone, the keyboard would cover the phrases.
    if (matchMedia('(pointer: fine)').matches) field.current?.focus();
  }, []);

  return (
    <>
      <div className={styles.search}>
        <SearchInput
          ref={field}
          placeholder="Поиск стикеров"
          aria-label="Поиск стикеров по фразе"
          autoComplete="off"
          value={query}
          onChange={(event) => onChange(event.target.value)}
        />
      </div>
      <div className={styles.phrases}>
        {SUGGESTIONS.map((phrase) => (
          <button
            key={phrase}
            type="button"
            aria-pressed={phrase === query}
            onClick={(event) => {
              scrollToMiddle(event.currentTarget);
              onChange(phrase);
            }}
          >
            {phrase}
          </button>
        ))}
      </div>
    </>
  );
}
