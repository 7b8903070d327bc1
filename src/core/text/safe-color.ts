/** Whatever stands in a colour: words, numbers and the functions that only mix colours. Nothing that loads a file. */
const COLOR = /^(?:[\w\s#%.,/+-]|\)|(?<![\w-])(?:rgba?|hsla?|(?:repeating-)?(?:linear|radial|conic)-gradient)\()+$/i;
const MAX_LENGTH = 300;

/** A colour or gradient that somebody else named, fit for a style; else the fallback. */
export function safeColor(value: unknown, fallback: string): string {
  return typeof value === 'string' && value.length <= MAX_LENGTH && COLOR.test(value)
    ? value.trim() || fallback
    : fallback;
}
