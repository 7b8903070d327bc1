/** All emoji by category, and the recently used emoji of this device. */

import categories from 'virtual:emoji-data';
import { readLocalJson, storeLocalValue } from '../../platform/browser/local-storage';
import { normalizeEmojiSearchText } from './emoji-search';

/** An emoji's code and its search words. */
export interface Emoji {
  unified: string;
  words: string;
}

export interface EmojiCategory {
  id: string;
  label: string;
  /** The code of the emoji on the category's button. */
  icon: string;
  emojis: readonly Emoji[];
}

const RECENT_KEY = 'chat-recent-emoji';
const MAX_RECENT = 27;
const MAX_FOUND = 81;

const LOOKS: Readonly<Record<string, readonly [label: string, icon: string]>> = {
  recent: ['Недавние', '1f552'],
  people: ['Люди и эмоции', '1f600'],
  nature: ['Животные и природа', '1f436'],
  foods: ['Еда и напитки', '1f355'],
  activity: ['Спорт', '26bd'],
  places: ['Путешествия', '2708-fe0f'],
  objects: ['Предметы', '1f4a1'],
  symbols: ['Символы', '2764-fe0f'],
  flags: ['Флаги', '1f3f3-fe0f'],
};

/** These emoji always have their own buttons. */
export const QUICK_EMOJIS: readonly { unified: string; title: string }[] = [
  { unified: '1f62d', title: 'Слезы' },
  { unified: '1f622', title: 'Грусть' },
  { unified: '2764-fe0f', title: 'Сердце' },
  { unified: '1f60a', title: 'Радость' },
  { unified: '1f602', title: 'Ржака' },
  { unified: '1f60e', title: 'Крутой' },
  { unified: '1f614', title: 'Унылость' },
  { unified: '1f912', title: 'Болезнь' },
  { unified: '1f595', title: 'Фак' },
  { unified: '1f97a', title: 'Умоляю' },
];

const ALL_CATEGORIES = categories.map(({ id, emojis }) => toCategory(id, emojis));
const BY_CODE = new Map(categories.flatMap(({ emojis }) => emojis.map((emoji) => [emoji.unified, emoji])));

/** All categories. The recent emoji come first, if there are any. */
export function emojiCategories(recent: readonly string[]): EmojiCategory[] {
  const used = recent.flatMap((unified) => BY_CODE.get(unified) ?? []);
  return used.length > 0 ? [toCategory('recent', used), ...ALL_CATEGORIES] : ALL_CATEGORIES;
}

/** The emoji that match all words of a query. */
export function findEmojis(query: string): Emoji[] {
  const words = normalizeEmojiSearchText(query).split(/\s+/);
  const found: Emoji[] = [];
  for (const emoji of BY_CODE.values()) {
    if (words.every((word) => emoji.words.includes(word))) found.push(emoji);
    if (found.length === MAX_FOUND) break;
  }
  return found;
}

/** The codes of the recent emoji, latest first. */
export function readRecentEmojis(): string[] {
  const stored = readLocalJson(RECENT_KEY);
  return Array.isArray(stored) ? stored.filter((code) => typeof code === 'string') : [];
}

export function rememberEmoji(unified: string): string[] {
  const recent = [unified, ...readRecentEmojis().filter((code) => code !== unified)].slice(0, MAX_RECENT);
  storeLocalValue(RECENT_KEY, JSON.stringify(recent));
  return recent;
}

function toCategory(id: string, emojis: readonly Emoji[]): EmojiCategory {
  const [label, icon] = LOOKS[id] ?? [id, '2753'];
  return { id, label, icon, emojis };
}
