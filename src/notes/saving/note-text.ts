/** Converts notes between the HTML of the editor and plain text. */

const BLOCK_END = /<\/(?:p|div|li|h[1-6]|blockquote)\s*>/gi;
const LINE_BREAK = /<br\s*(?:\/\s*)?>/gi;
const TAG = /<\/?[a-z][^>]*>/gi;
const TAG_START = /<\/?[a-z]/i;

/** The plain text of a note, in one line. */
export function noteHtmlToText(html: string): string {
  return withoutTags(html.replace(BLOCK_END, ' ').replace(LINE_BREAK, ' '))
    .replace(/&nbsp;/gi, ' ')
    .replace(/&amp;/gi, '&')
    .replace(/&lt;/gi, '<')
    .replace(/&gt;/gi, '>')
    .replace(/\s+/g, ' ')
    .trim();
}

/** Somebody else may have written the note. Without a ">" behind it, each "<" would search the rest of the text for one. */
function withoutTags(html: string): string {
  const end = html.lastIndexOf('>') + 1;
  return html.slice(0, end).replace(TAG, '') + html.slice(end);
}

/** The body of a note for the editor. HTML stays as it is, and plain text is split into paragraphs. */
export const noteTextToHtml = (text: string): string => (!text || holdsTag(text) ? text : paragraphsOf(text));

function holdsTag(text: string): boolean {
  const start = text.search(TAG_START);
  return start !== -1 && text.includes('>', start);
}

/** The body of a new note from plain text. Text that looks like HTML stays text. */
export const noteBodyOfText = (text: string): string => (/[<>&]/.test(text) ? paragraphsOf(text) : text);

/** The title of a note, or else the beginning of its text. */
export const noteName = (note: { title: string; body: string }, length: number, fallback: string): string =>
  note.title || beginningOf(noteText(note), length) || fallback;

/** The first words of a text, with dots if there are more. */
export const beginningOf = (text: string, length: number): string =>
  text.length > length ? `${text.slice(0, length).replace(/\s+\S*$/, '')}…` : text;

const texts = new WeakMap<object, string>();

/**
 * Like `noteHtmlToText`, but the result is cached for each version of a note, because lists and searches need it often.
 */
export function noteText(note: { body: string }): string {
  const known = texts.get(note);
  if (known !== undefined) return known;
  const text = noteHtmlToText(note.body);
  texts.set(note, text);
  return text;
}

function paragraphsOf(text: string): string {
  const escaped = text.replace(/&/g, '&amp;').replace(/</g, '&lt;').replace(/>/g, '&gt;');
  return escaped
    .split(/\n{2,}/)
    .map((piece) => `<p>${piece.replace(/\n/g, '<br>')}</p>`)
    .join('');
}
