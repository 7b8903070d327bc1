/** Notes between the HTML of the editor and plain text. */

const BLOCK_END = /<\/(?:p|div|li|h[1-6]|blockquote)\s*>/gi;
const LINE_BREAK = /<br\s*\/?\s*>/gi;
const TAG = /<\/?[a-z][^>]*>/gi;
const HOLDS_TAG = /<\/?[a-z][^>]*>/i;

/** What a note says, in one line. */
export function noteHtmlToText(html: string): string {
  return html
    .replace(BLOCK_END, ' ')
    .replace(LINE_BREAK, ' ')
    .replace(TAG, '')
    .replace(/&nbsp;/gi, ' ')
    .replace(/&amp;/gi, '&')
    .replace(/&lt;/gi, '<')
    .replace(/&gt;/gi, '>')
    .replace(/\s+/g, ' ')
    .trim();
}

/** The body of a note for the editor: HTML as it is, plain text in paragraphs. */
export const noteTextToHtml = (text: string): string => (!text || HOLDS_TAG.test(text) ? text : paragraphsOf(text));

/** The body of a new note that says exactly this text: what looks like HTML in it is none. */
export const noteBodyOfText = (text: string): string => (/[<>&]/.test(text) ? paragraphsOf(text) : text);

/** What a note without a title is called by: the beginning of its text. */
export const noteName = (note: { title: string; body: string }, length: number, fallback: string): string =>
  note.title || noteText(note).slice(0, length) || fallback;

const texts = new WeakMap<object, string>();

/** The same as `noteHtmlToText`, read once for each state of a note: lists and their search ask often. */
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
