/*
 * Provides a virtual module whose default export is the list of emoji categories, each emoji with
 * its code points and one text to search in. The categories and English words come from one
 * package and the Russian words from another. `readCategories` joins them by the emoji character
 * itself when the module is loaded.
 */
import { createRequire } from 'node:module';
import type { Plugin } from 'vite';
import { normalizeEmojiSearchText } from '../../src/stickers/picker/emoji-search.ts';

const MODULE = 'virtual:emoji-data';
const require = createRequire(import.meta.url);

interface EmojiMart {
  categories: { id: string; emojis: string[] }[];
  emojis: Record<string, { name: string; keywords: string[]; skins: { unified: string; native: string }[] }>;
}

/** The Russian names of an emoji. */
type Annotation = { unicode: string; label: string; tags?: string[] };

/** Gives the app the parts of two large data sets that it needs: the emojis by category, and their search words. */
export function emojiData(): Plugin {
  return {
    name: 'emoji-data',
    // The `\0` keeps other plugins from treating the id as a file. `load` answers to this form
    // only.
    resolveId: (id) => (id === MODULE ? `\0${MODULE}` : null),
    // Browsers read JSON faster than code.
    load: (id) =>
      id === `\0${MODULE}` ? `export default JSON.parse(${JSON.stringify(JSON.stringify(readCategories()))})` : null,
  };
}

function readCategories() {
  const { categories, emojis } = require('@emoji-mart/data') as EmojiMart;
  const annotations = require('emojibase-data/ru/compact.json') as Annotation[];
  // The same emoji may be written with or without U+FE0F. Both U+2764 U+FE0F and U+2764 become the
  // key U+2764.
  const russian = new Map(annotations.map((entry) => [withoutStyle(entry.unicode), entry]));
  return categories.map(({ id, emojis: ids }) => ({
    id,
    emojis: ids.flatMap((emojiId) => {
      // An id without data gets no skins, and the empty array below drops it from its category.
      const { name, keywords, skins } = emojis[emojiId] ?? { name: '', keywords: [], skins: [] };
      const [first] = skins;
      if (!first) return [];
      // An emoji without a Russian entry stays, and is found by its English words.
      const { label = '', tags = [] } = russian.get(withoutStyle(first.native)) ?? {};
      const words = [name, ...keywords, first.native, ...tags, label].join(' ');
      return [{ unified: first.unified, words: normalizeEmojiSearchText(words) }];
    }),
  }));
}

const withoutStyle = (emoji: string): string => emoji.replaceAll('\uFE0F', '');
