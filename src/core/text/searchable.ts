/** Prepares a text for a search: lower case, and "е" in place of "ё". Every character keeps its place. */
export const searchable = (text: string): string => text.toLowerCase().replaceAll('ё', 'е');
