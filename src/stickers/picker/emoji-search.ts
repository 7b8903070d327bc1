/** Texts as emojis are searched by: without case, and with "ё" like "е". */
export const normalizeEmojiSearchText = (text: string): string =>
  text.toLocaleLowerCase('ru').replaceAll('ё', 'е').replaceAll('\uFE0F', '').trim();
