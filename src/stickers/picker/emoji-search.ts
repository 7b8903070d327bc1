/** Prepares a text for the search: lower case, and "е" in place of "ё". */
export const normalizeEmojiSearchText = (text: string): string =>
  text.toLocaleLowerCase('ru').replaceAll('ё', 'е').replaceAll('\uFE0F', '').trim();
