/*
 * Lets the user pick an emoji from a grid with one tab for each category. The emoji data is
 * imported when the grid is first needed, reduced to what the grid draws, and kept in the query
 * cache. A pick hands the emoji character itself to the caller.
 */
import { useQuery } from '@tanstack/react-query';
import { useState } from 'react';
import { QueryNotice } from '../../ui/controls/Notice';
import { Tabs } from '../../ui/controls/Tabs';
import { EmojiImage } from '../../ui/look/EmojiPicture';
import styles from './ReactionGrid.module.css';

/**
 * A category that is missing here shows its id as the tab label.
 */
const TITLES: Readonly<Record<string, string>> = {
  people: 'Люди',
  nature: 'Природа',
  foods: 'Еда',
  activity: 'Досуг',
  places: 'Места',
  objects: 'Вещи',
  symbols: 'Знаки',
  flags: 'Флаги',
};

/** All emoji, one category at a time. */
export function ReactionGrid({ onPick }: { onPick: (emoji: string) => void }) {
  // The data comes with the package and does not age, so a cached copy is never fetched again for
  // being stale.
  const query = useQuery({ queryKey: ['emoji'], queryFn: loadCategories, staleTime: Infinity });
  // The first tab is chosen by id, before the categories are known. An id that is not among them
  // would leave the grid empty.
  const [activeId, setActiveId] = useState('people');
  const { data: categories } = query;
  if (!categories) return <QueryNotice query={query} failure="Не удалось загрузить эмодзи" />;

  const tabs = categories.map(({ id }) => ({ id, label: TITLES[id] ?? id }));
  const active = categories.find(({ id }) => id === activeId);
  return (
    <>
      <Tabs label="Группы эмодзи" tabs={tabs} activeId={activeId} onPick={setActiveId} className={styles.tabs} />
      <div key={activeId} role="tabpanel" aria-label={TITLES[activeId]} className={styles.grid}>
        {active?.emojis.map(({ unified, native }) => (
          <button key={unified} type="button" title={native} onClick={() => onPick(native)}>
            <EmojiImage unified={unified} alt={native} />
          </button>
        ))}
      </div>
    </>
  );
}

async function loadCategories() {
  const { default: data } = await import('@emoji-mart/data');
  const { categories, emojis } = data as EmojiData;
  // Only the first skin of an emoji is used. A name without a record gives an empty array, which
  // flatMap drops, so the grid gets no gaps.
  return categories.map(({ id, emojis: ids }) => ({ id, emojis: ids.flatMap((name) => emojis[name]?.skins[0] ?? []) }));
}

interface EmojiData {
  categories: { id: string; emojis: string[] }[];
  emojis: Record<string, { skins: { unified: string; native: string }[] }>;
}
