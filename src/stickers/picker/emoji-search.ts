import { searchable } from '../../core/text/searchable';

/** Prepares a text for the search, without the signs that choose a variant of an emoji. */
export const normalizeEmojiSearchText = (text: string): string => searchable(text).replaceAll('\uFE0F', '').trim();
