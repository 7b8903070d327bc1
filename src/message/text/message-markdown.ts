/** Reads the inline markup of messages. Raw HTML is text, and a link only leads where `LINK_ADDRESS` lets it. */

import MarkdownIt, { type Token } from 'markdown-it';

export type InlineToken = Token;

/** The markup of a text, read once for as long as the text is in use. */
export function parseInlineMarkdown(text: string): readonly InlineToken[] {
  const known = parsedTexts.get(text);
  if (known) {
    // To the end of the queue: the first text is the one that was not needed for longest.
    parsedTexts.delete(text);
    parsedTexts.set(text, known);
    return known;
  }
  const tokens = messageMarkdown.parseInline(text, {})[0]?.children ?? [];
  if (parsedTexts.size >= MAX_PARSED_TEXTS) parsedTexts.delete(parsedTexts.keys().next().value ?? '');
  parsedTexts.set(text, tokens);
  return tokens;
}

const MAX_PARSED_TEXTS = 1000;
const parsedTexts = new Map<string, readonly InlineToken[]>();

/** Addresses outside, and paths of the web app. */
const LINK_ADDRESS = /^(?:https?:|ftp:|mailto:|tel:|\/)/i;

const messageMarkdown = createParser();

function createParser() {
  const parser = new MarkdownIt({ html: false, linkify: true, breaks: true, typographer: false });
  parser.linkify.set({ fuzzyLink: false, fuzzyEmail: true });
  parser.validateLink = (address) => LINK_ADDRESS.test(address.trim());

  const { ruler } = parser.inline;
  // "&lt;" is what somebody wrote, not a sign to be decoded.
  ruler.disable(['entity', 'html_inline']);
  // Blanks around a line break belong to the text, as in a poem.
  ruler.at('newline', (state, silent) => {
    if (state.src[state.pos] !== '\n') return false;
    if (!silent) state.push('softbreak', 'br', 0);
    state.pos += 1;
    return true;
  });
  // Two underscores underline, which is done before; those that are left are plain signs.
  ruler.before('emphasis', 'underscores', (state, silent) => {
    if (!state.src.startsWith('__', state.pos)) return false;
    if (!silent) state.pending += '__';
    state.pos += 2;
    return true;
  });
  return parser;
}
