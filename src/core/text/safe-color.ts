/** The allowed parts of a colour: words, numbers and functions that only mix colours. No function may load a file. */
const COLOR = /^(?:[\w\s#%.,/+-]|\)|(?<![\w-])(?:rgba?|hsla?|(?:repeating-)?(?:linear|radial|conic)-gradient)\()+$/i;
const MAX_LENGTH = 300;

/** A colour or gradient from outside, if it is safe in a style. Otherwise the fallback. */
export function safeColor(value: unknown, fallback: string): string {
  return typeof value === 'string' && value.length <= MAX_LENGTH && COLOR.test(value)
    ? value.trim() || fallback
    : fallback;
}
